/*
 * Films made-up scenes with the browser's fake capture device and checks what the platform's
 * camera, pictures and code reading make of them. One page server lasts for all tests, but each
 * test launches a browser of its own, because the scene is handed over in the launch arguments.
 * `film` joins the two: it writes the scene to a file, starts the browser, waits for the global
 * `platform`, runs the test's script in the page and closes the browser even after a failure.
 */
import { chromium, expect, test } from '@playwright/test';
import type { Platform } from '../../src/platform/platform.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { createBoard, createCode, showToCamera } from '../fake-camera.ts';
import type { Scene } from '../fake-camera.ts';
import { servePlatformPage } from './platform-page.ts';
import type { PlatformPage } from './platform-page.ts';

declare const platform: Platform;

let site: PlatformPage;
test.beforeAll(async () => (site = await servePlatformPage('phone')));
test.afterAll(() => site.close());

/** Runs a script on the page of a browser whose camera sees the scene. */
async function film<Answer>(
  scene: Scene,
  script: (setting: string) => Promise<Answer>,
  setting = '',
): Promise<Answer> {
  const args = await showToCamera(test.info().outputPath('scene.y4m'), scene);
  const browser = await chromium.launch({ executablePath: findBrowser(), args });
  try {
    const page = await browser.newPage();
    await page.goto(site.url);
    await page.waitForFunction(() => 'platform' in globalThis);
    // The script is sent to the page as text and cannot see variables of the test, so what it
    // needs comes in as `setting`. The `await` matters: without it `finally` would close the
    // browser while the script still runs.
    return await page.evaluate(script, setting);
  } finally {
    await browser.close();
  }
}

test('the camera gives all that it sees, and small copies stay sharp', async () => {
  const answer = await film(createBoard(4000, 3000, 20), async () => {
    const camera = await platform.camera.open('picture');
    const picture = await camera.takePicture();
    camera.close();
    const copy = await platform.pictures.redraw(picture, { size: { maxDim: 1200 } });
    const bitmap = await createImageBitmap(copy);
    const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d');
    context?.drawImage(bitmap, 0, 0);
    // The middles of two squares that lie side by side.
    const [one, other] = [3, 9].map((x) => context?.getImageData(x, 3, 1, 1).data[0] ?? 0);
    // At 1200 of 4000 pixels a square of 20 is 6 wide: x = 3 lies in the white square from 0 to 5,
    // x = 9 in the black one from 6 to 11. The difference is therefore positive, and a blurred
    // copy would bring it near zero.
    return { size: [bitmap.width, bitmap.height], type: copy.type, contrast: one - other };
  });
  expect(answer).toMatchObject({ size: [1200, 900], type: 'image/jpeg' });
  expect(answer.contrast).toBeGreaterThan(150);
});

for (const [format, text, name] of [
  ['QRCode', 'PUMP-4711/2', 'QR_CODE'],
  ['EAN13', '4006381333931', 'EAN_13'],
] as const) {
  test(`a printed code is read, ${name}`, async () => {
    const code = await film(await createCode(format, text), async () => {
      const camera = await platform.camera.open('code');
      const found = await camera.findCode();
      camera.close();
      return found;
    });
    expect(code).toEqual({ text, format: name });
  });
}

for (const type of ['video/mp4', 'video/webm']) {
  test(`a video says how long it is, and can be played from its middle, ${type}`, async () => {
    const record = async (wantedType: string) => {
      if (wantedType === 'video/webm') {
        // Like a browser that has no other format, and does not write the duration into it.
        MediaRecorder.isTypeSupported = (each) => each === wantedType;
        const { start } = MediaRecorder.prototype;
        MediaRecorder.prototype.start = function () {
          start.call(this, 200);
        };
      }
      const camera = await platform.camera.open('video');
      const recording = camera.record();
      // The two seconds of recording explain the bounds of the duration below, which leave room
      // for a slow start and stop.
      await new Promise((resolve) => setTimeout(resolve, 2000));
      const file = await recording.stop();
      camera.close();
      const player = document.createElement('video');
      player.src = URL.createObjectURL(file);
      player.currentTime = 1;
      // A player moves a seek that it cannot reach to the nearest place that it can, so a time of
      // exactly 1 shows that the middle was reached.
      await new Promise((resolve) => (player.onseeked = resolve));
      return { type: file.type, duration: player.duration, time: player.currentTime };
    };
    const video = await film(createBoard(640, 480, 40), record, type);
    expect(video.type).toContain(type);
    expect(video.duration).toBeGreaterThan(1.5);
    expect(video.duration).toBeLessThan(4);
    expect(video.time).toBe(1);
  });
}
