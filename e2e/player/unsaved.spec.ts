import { expect, test } from '@playwright/test';
import { serveProject, type TestProject } from './test-project.ts';

let project: TestProject;
test.beforeAll(async () => (project = await serveProject()));
test.afterAll(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`nobody loses what he typed by a way back, ${build}`, async ({ page }) => {
    const list = page.getByText('Oven, yearly check');
    const remarks = page.getByRole('textbox', { name: 'Remarks' });
    const question = page.getByRole('dialog').getByText('Leave without saving?');
    const goBack = () => page.evaluate(() => history.back());
    const openVisit = () => page.getByText('Boiler, change the filter').click();
    await page.goto(project[build]);
    await openVisit();
    await expect(remarks).toBeVisible();
    await goBack();
    await expect(list).toBeVisible();

    await openVisit();
    await remarks.fill('Ring twice.');
    await goBack();
    await expect(page.getByRole('button', { name: 'Stay' })).toBeFocused();
    await page.keyboard.press('Enter');
    await expect(question).toHaveCount(0);
    // Another step back is no answer.
    await goBack();
    await expect(question).toBeVisible();
    await goBack();
    await expect(question).toHaveCount(0);
    await expect(remarks).toHaveValue('Ring twice.');
    if (build === 'web') {
      await page.getByRole('button', { name: 'Back' }).click();
      await page.getByRole('button', { name: 'Stay' }).click();
    }
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(list).toBeVisible();

    await openVisit();
    await expect(remarks).toHaveValue('Ring twice.');
    await remarks.fill('');
    await goBack();
    await page.getByRole('button', { name: 'Leave' }).click();
    await expect(list).toBeVisible();
    await openVisit();
    await expect(remarks).toHaveValue('Ring twice.');
  });
}
