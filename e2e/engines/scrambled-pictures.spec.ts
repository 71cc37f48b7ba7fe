/*
 * Checks in Firefox what becomes of a picture that is made smaller, with and without protection
 * against fingerprinting. Each run starts a browser with a profile of its own, opens the platform
 * page and runs the text of reduce there. A scrambled canvas must give the picture file back
 * unchanged and refuse a bitmap; otherwise both are redrawn.
 */
import { expect, test } from '@playwright/test';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Platform } from '../../src/platform/platform.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { servePlatformPage } from '../platform/platform-page.ts';
import { startFirefox } from './firefox.ts';

declare const platform: Platform;

const PICTURE = 'peers/projects/maintenance01/assets/round.png';

/** The first points of the picture after it was made smaller, and what becomes of a picture that is no file. */
async function reduce(address: string): Promise<unknown> {
  // This function is sent to the page as text, so it can use its argument and the globals there,
  // but nothing else from this module.
  const original = await (await fetch(address)).blob();
  const change = { size: { maxDim: 100 } };
  const reduced = await platform.pictures.redraw(original, change);
  // A bitmap has no file to fall back on. Its refusal becomes text, to be compared like the type
  // of a success.
  const bitmap = await createImageBitmap(original);
  return {
    isSmaller: reduced.size < original.size,
    isOriginal: (await reduced.text()) === (await original.text()),
    bitmap: await platform.pictures.redraw(bitmap, change).then(({ type }) => type, String),
  };
}

for (const isScrambled of [false, true]) {
  test(`a picture is never stored as noise, in a browser that scrambles: ${isScrambled}`, async () => {
    test.skip(process.env['ENGINE'] === 'webkit', 'Only Firefox does so.');
    const site = await servePlatformPage('phone');
    const profile = test.info().outputPath('profile');
    await mkdir(profile, { recursive: true });
    const setting = `user_pref("privacy.resistFingerprinting", ${isScrambled});`;
    // Firefox reads these preferences when it starts, so they must be written before.
    await writeFile(join(profile, 'user.js'), setting);
    const browser = await startFirefox(findBrowser('firefox')!, profile);
    await browser.open(site.url);
    // The page sets its global some time after it opens, and reduce needs it.
    await expect.poll(() => browser.evaluate(`'platform' in globalThis`)).toBe(true);
    const address = `data:image/png;base64,${await readFile(PICTURE, 'base64')}`;
    expect(await browser.evaluate(`(${reduce})(${JSON.stringify(address)})`)).toEqual(
      isScrambled
        ? { isSmaller: false, isOriginal: true, bitmap: 'Error: canvas_scrambled' }
        : { isSmaller: true, isOriginal: false, bitmap: 'image/jpeg' },
    );
    await browser.close();
    site.close();
  });
}
