/*
 * Serves a one-page project whose form holds a question with a condition on its own value, and
 * expects the designer to name that question in a message. The same condition is then edited
 * twice, first to a string and then to plain true, and the mark on the element in the simulator is
 * read after each edit before the result is pushed.
 */
import { expect, test } from '@playwright/test';
import { page as pageOf, piece, serveProject } from '../player/test-project.ts';
import { launch, push } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

test('a condition of the first page that never comes to rest is named, and mended', async ({
  page,
}) => {
  const name = piece('LabelAndTextQuestion', { key: 'name', label: 'Name', order: 1 });
  // The condition reads the form value under the question's own key, so an answer turns it from
  // true to false.
  const signature = piece('LabelAndTextQuestion', {
    id: 'signature',
    key: 'signature',
    label: 'Signature',
    dynamicCondition: 'globalForm.value.signature === undefined',
    checkConditionOnlyOnce: false,
  });
  const project = await serveProject(
    [pageOf('home', [piece('Form', { elements: [signature, name] })])],
    undefined,
    { configDisplay: true, defaultProjectTag: 'DEV' },
  );
  await launch(page, project, 'dev');
  await expect(page.getByText('The condition of signature changes its own answer')).toBeVisible();

  const application = page.locator('#app-emulator');
  const onlyTrue = 'Sur téléphone, seul « true » affiche cet élément';
  const condition = page.getByLabel("Condition dynamique d'affichage");
  // The mark is generated content of ::before, which a text locator cannot find, so the computed
  // style is read.
  const isMissingOnPhones = () =>
    application
      .locator('app-element', { hasText: 'Signature' })
      .last()
      .evaluate((element) => getComputedStyle(element, '::before').content);
  await application.getByText('Signature').click({ button: 'right' });
  await page.getByText('Informations générales et héritage').click();
  await expect(page.getByText(onlyTrue)).toBeVisible();
  // A non-empty string is truthy but is not true, so the mark has to appear.
  await condition.fill('"always"');
  await condition.press('Control+Enter');
  await expect.poll(isMissingOnPhones).toContain(onlyTrue);
  await condition.fill('true');
  await condition.press('Control+Enter');
  await expect.poll(isMissingOnPhones).toBe('none');
  await push(page, 'Everybody can sign');
  await project.close();
});
