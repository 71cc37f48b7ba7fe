/*
 * Checks that the designer comes to rest with a page of every kind of element beside it: after the
 * launch, after "Config" is switched on, and while an element is edited. The counting is set up
 * before the page is loaded.
 */
import { expect, test } from '@playwright/test';
import { serveEveryKind } from '../player/every-kind.ts';
import { countWork, expectRest } from '../player/resting-page.ts';
import { launch } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

test('the designer rests beside every kind of element, and while one is edited', async ({
  page,
}) => {
  const project = await serveEveryKind('web', { configDisplay: true, defaultProjectTag: 'DEV' });
  await countWork(page);
  await launch(page, project);
  const question = page.locator('#GridContainer').getByText('LabelAndTextQuestion').first();
  await expect(question).toBeVisible();
  await expectRest(page);
  await page.getByRole('switch', { name: 'Config' }).first().check();
  await expectRest(page);
  // The event is sent straight to the element, without moving a mouse there.
  await question.dispatchEvent('contextmenu');
  await expect(page.getByRole('heading', { name: 'LabelAndTextQuestion' })).toBeVisible();
  await expectRest(page);
  await project.close();
});
