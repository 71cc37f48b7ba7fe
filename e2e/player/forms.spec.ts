import { expect, test } from '@playwright/test';
import { createRequire } from 'node:module';
import { type TestProject, page as pageOf, piece, serveProject } from './test-project.ts';

const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

let project: TestProject;
test.afterEach(() => project.close());

const toast = (text: string, type: string) =>
  piece('DisplayToast', { text, executionConditions: [piece('ExecutionCondition', { type })] });

const form = piece('Form', {
  elements: [
    piece('LabelAndTextQuestion', { order: 0, key: 'place', label: 'Place', required: true }),
    piece('TextboxQuestion', {
      order: 1,
      key: 'hours',
      label: 'Hours',
      type: 'number',
      minLength: 3,
    }),
    piece('SubmitButton', {
      order: 2,
      text: 'Save',
      executeActionsForInvalidForm: true,
      actionList: piece('ActionList', {
        actions: [toast('Saved', 'formValid'), toast('Not saved', 'formNotValid')],
      }),
    }),
  ],
});

for (const build of ['web', 'phone'] as const) {
  test(`one press tells all that is wrong with a form, or saves it, ${build}`, async ({ page }) => {
    project = await serveProject([pageOf('home', [form])]);
    await page.goto(project[build]);
    const place = page.getByRole('textbox', { name: 'Place *' });
    const hours = page.getByRole('textbox', { name: 'Hours' });

    // The field that is left shows its error just then, and pushes the button down.
    await hours.fill('ab');
    await place.focus();
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Not saved')).toBeVisible();
    await expect(place).toHaveAccessibleDescription('Required value');
    await expect(hours).toHaveAccessibleDescription('Invalid format Please give 3 chars');
    await page.addScriptTag({ path: axe });
    const { violations } = await page.evaluate<{ violations: object[] }>('axe.run()');
    expect(violations).toEqual([]);

    await place.fill('Bakery');
    await hours.fill('12,5');
    await expect(page.locator('.error-message')).toHaveCount(0);
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  });
}
