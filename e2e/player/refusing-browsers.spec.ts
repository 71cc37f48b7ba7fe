/*
 * Checks what the player says when the browser withholds something it needs, cookies in one test
 * and WebAssembly in the other. Both tests, in the web and the phone build, open the same served
 * project, which is closed after the last of them.
 */
import { chromium, expect, test } from '@playwright/test';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { findBrowser } from '../../scripts/browser.mjs';
import { serveProject } from './test-project.ts';
import type { TestProject } from './test-project.ts';

test.use({ locale: 'en-GB' });

let project: TestProject;
test.beforeAll(async () => (project = await serveProject()));
test.afterAll(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`a browser that refuses cookies is told from a lost connection, ${build}`, async () => {
    // The preferences must lie in the profile before the browser starts, since it reads them on
    // launch. Hence a browser of its own instead of the page fixture.
    const profile = test.info().outputPath('profile');
    await mkdir(join(profile, 'Default'), { recursive: true });
    const preferences = { profile: { default_content_setting_values: { cookies: 2 } } };
    await writeFile(join(profile, 'Default/Preferences'), JSON.stringify(preferences));
    const browser = await chromium.launchPersistentContext(profile, {
      executablePath: findBrowser(),
    });
    const [page] = browser.pages();
    await page.goto(project[build]);
    await expect(page.getByText('Allow cookies for this address')).toBeVisible();
    await expect(page.getByText('Check the connection')).toBeHidden();
    await browser.close();
  });

  test(`a browser without WebAssembly says why there are no rows, ${build}`, async ({ page }) => {
    // An init script runs before the scripts of the page, so the player never sees WebAssembly.
    await page.addInitScript(() => Reflect.deleteProperty(globalThis, 'WebAssembly'));
    await page.goto(project[build]);
    await expect(page.getByRole('alert').getByText('WebAssembly is switched off')).toBeVisible();
    await expect(page.getByText('Open this page again')).toHaveCount(0);
  });
}
