/*
 * Plays a technician's working day from start to end, in both builds. The browser is killed and
 * started again on one profile, mostly without a network, so whatever the next start shows must
 * have been kept on the device. Once the network is back, the test synchronises and compares the
 * page with what the back end holds, in both directions.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BrowserProcess } from '../platform/browser-process.ts';
import { isApplicationKept, serveProject } from './test-project.ts';

const PICTURE = join(import.meta.dirname, '../../peers/projects/maintenance01/assets/round.png');

/**
 * The name must match exactly, so a short one such as OK cannot hit a longer label.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const field = (page: Page, name: string) => page.getByRole('textbox', { name });
const rowOf = (page: Page, text: string) => page.getByRole('listitem').filter({ hasText: text });

/**
 * The natural width is 0 until the picture has really loaded, which mere visibility would not
 * tell.
 */
const getWidth = (image: HTMLElement | SVGElement) => (image as HTMLImageElement).naturalWidth;

async function synchronise(page: Page): Promise<void> {
  const success = page.getByText('Exchange finished');
  // A message left from an earlier exchange would pass for the new one, so it has to be gone
  // first.
  await expect(success).toHaveCount(0);
  await press(page, 'Synchronise');
  await expect(success).toBeVisible();
}

for (const build of ['web', 'phone'] as const) {
  test(`a technician has a whole day, with a weak battery and hardly a network, ${build}`, async () => {
    const project = await serveProject();
    const visits = `${project.peers}/back-end/maintenance01/visit`;
    // Asks the back end directly and not the page, so it shows what has really arrived there.
    const readVisit = async (work: string) => {
      const { documents } = (await (await fetch(`${visits}/documents`)).json()) as {
        documents: Record<string, unknown>[];
      };
      return documents.find((each) => each['work'] === work)!;
    };
    // All starts share this folder; it carries the stored data over each kill.
    const profile = await mkdtemp(join(tmpdir(), 'day-'));
    const startPhone = async (offline = true) => {
      const phone = await BrowserProcess.start(profile);
      const { page } = phone;
      await page.setViewportSize({ width: 390, height: 760 });
      // Only a phone starts without a network.
      await page.context().setOffline(offline && build === 'phone');
      await page.goto(project[build]);
      await expect(page.getByText('Oven, yearly check')).toBeVisible();
      await page.context().setOffline(offline);
      return phone;
    };

    // In the evening before, at the office.
    let phone = await startPhone(false);
    if (build === 'phone') {
      // The phone build next starts offline, so the application itself must be stored before the
      // browser is killed.
      const isKept = () => phone.page.evaluate(isApplicationKept);
      await expect.poll(isKept, { timeout: 20_000 }).toBe(true);
    }
    await phone.kill();

    phone = await startPhone();
    await phone.page.getByText('Oven, yearly check').click();
    await field(phone.page, 'Serial number').fill('B-1207');
    await field(phone.page, 'Remarks').fill('Burner cleaned');
    if (build === 'phone') {
      await press(phone.page, 'Checked Choose');
    }
    await phone.page.getByRole('checkbox', { name: 'Leaks' }).check();
    if (build === 'phone') {
      await press(phone.page, 'OK');
    }
    await press(phone.page, 'Add a part');
    await phone.page.getByRole('combobox', { name: 'Part' }).selectOption('Valve');
    // The name also matches Serial number, as case and position do not count, so the last field is
    // taken.
    await field(phone.page, 'Number').last().fill('2');
    await press(phone.page, 'Take');
    await phone.page.locator('dialog input[type=file]').setInputFiles(PICTURE);
    if (build === 'web') {
      await press(phone.page, 'OK');
    }
    await expect(phone.page.locator('.media-img')).toBeVisible();
    // The form saves by itself when the hand rests, and shows the picture from its new place.
    await phone.page.waitForTimeout(1500);
    await press(phone.page, 'Show');
    const picture = phone.page.locator('dialog img');
    await expect.poll(() => picture.evaluate(getWidth)).toBeGreaterThan(0);
    await press(phone.page, 'Close');
    // Killed without any saving by hand, so the next start shows what the form had stored by
    // itself.
    await phone.kill();

    phone = await startPhone();
    const { page } = phone;
    await page.getByText('Oven, yearly check').click();
    await expect(field(page, 'Serial number')).toHaveValue('B-1207');
    await expect(page.getByText('Leaks')).toBeVisible();
    await expect(page.locator('.media-img')).toBeVisible();
    await field(page, 'Remarks').fill('Burner cleaned, all well');
    await press(page, 'Finish');
    // The visit is finished while still offline: the count and the list have to follow without the
    // back end.
    await expect(page.getByText('3 to go')).toBeVisible();
    await expect(rowOf(page, 'Oven, yearly check')).toHaveCount(1);

    await page.context().setOffline(false);
    await synchronise(page);
    expect(await readVisit('Oven, yearly check')).toMatchObject({
      state: 'done',
      remark: 'Burner cleaned, all well',
      serial: 'B-1207',
    });

    // Now the other direction: the visit is changed at the back end, sent whole with only its
    // remark replaced, and the next exchange has to bring it to the device.
    const lift = await readVisit('Lift, monthly visit');
    const headers = { 'Content-Type': 'application/json' };
    const body = JSON.stringify({ ...lift, remark: 'The key is at the bakery' });
    await fetch(`${visits}/${lift['api_id'] as number}`, { method: 'PUT', headers, body });
    await synchronise(page);
    await page.getByText('Lift, monthly visit').click();
    await expect(field(page, 'Remarks')).toHaveValue('The key is at the bakery');

    await phone.kill();
    await project.close();
    // Tries again if the folder cannot be removed at once, as files may still be in use just after
    // the kill.
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  });
}
