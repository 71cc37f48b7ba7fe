/*
 * Checks on the phone build that scaled and turned pictures have the right size, type and upper
 * side. The served page gets a `mediaService` and `firstValueFrom` besides `platform`; they are
 * set before it, so waiting for `platform` is enough. Each test draws its own picture in the page
 * and needs no image file.
 */
import { expect, test } from '@playwright/test';
import type { Observable } from 'rxjs';
import type { Platform } from '../../src/platform/platform.ts';
import { servePlatformPage } from './platform-page.ts';
import type { PlatformPage } from './platform-page.ts';

declare const platform: Platform;
declare const mediaService: {
  resizeImage(source: string, target: string, size: object): Observable<void>;
  rotateImage(source: string, target: string, degrees: number): Observable<void>;
};
declare const firstValueFrom: <Value>(stream: Observable<Value>) => Promise<Value>;

let site: PlatformPage;

test.beforeAll(async () => {
  // The compiler is imported first, because Angular needs it in place before it loads classes that
  // were not compiled ahead of time.
  site = await servePlatformPage(
    'phone',
    `
      import '@angular/compiler';
      import { firstValueFrom } from 'rxjs';
      import { MediaService } from '#variant/storage/files/media.service';
      Object.assign(globalThis, { firstValueFrom, mediaService: new MediaService() });
    `,
  );
});

test.afterAll(() => site.close());

test('a picture of the phone is scaled in place and turned, as JPEG', async ({ page }) => {
  await page.goto(site.url);
  await page.waitForFunction(() => 'platform' in globalThis);
  const sizes = await page.evaluate(async () => {
    const measure = async (name: string) => {
      // A missing file becomes an empty blob, which cannot be decoded, so the test fails instead
      // of measuring nothing.
      const file = (await platform.files.read(name)) ?? new Blob();
      const { width, height } = await createImageBitmap(file);
      return `${file.type} ${width} x ${height}`;
    };
    const picture = new OffscreenCanvas(400, 200);
    picture.getContext('2d')?.fillRect(0, 0, 400, 200);
    await platform.files.write('MEDIA_shop/a.png', await picture.convertToBlob());
    const before = await measure('MEDIA_shop/a.png');
    // Source and target are the same file, and the name keeps its `.png` although the content
    // becomes a JPEG. The wait is needed because the turn below starts from the scaled picture:
    // 100 x 50 becomes 50 x 100.
    await firstValueFrom(
      mediaService.resizeImage('MEDIA_shop/a.png', 'MEDIA_shop/a.png', { maxDim: 100 }),
    );
    await firstValueFrom(mediaService.rotateImage('MEDIA_shop/a.png', 'MEDIA_shop/b.png', 90));
    return [before, await measure('MEDIA_shop/a.png'), await measure('MEDIA_shop/b.png')];
  });
  expect(sizes).toEqual(['image/png 400 x 200', 'image/jpeg 100 x 50', 'image/jpeg 50 x 100']);
});

test('a large photograph is scaled upright, however the camera was held', async ({ page }) => {
  await page.goto(site.url);
  await page.waitForFunction(() => 'platform' in globalThis);
  const small = await page.evaluate(async () => {
    const scene = new OffscreenCanvas(4000, 3000);
    // Without alpha the canvas starts out black, so the right half needs no painting.
    const context = scene.getContext('2d', { alpha: false });
    if (context) {
      // On the left, which becomes the top.
      context.fillStyle = 'white';
      context.fillRect(0, 0, 2000, 3000);
    }
    const photograph = await scene.convertToBlob({ type: 'image/jpeg' });
    const turnRight = [
      ...[0xff, 0xe1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0],
      ...[0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0],
    ];
    // A JPEG opens with a marker of two bytes. The extra bytes go right behind it, and the rest of
    // the photograph follows unchanged.
    const held = [photograph.slice(0, 2), new Uint8Array(turnRight), photograph.slice(2)];
    const size = { maxDim: 360, isOnlyReduced: true };
    const copy = await createImageBitmap(await platform.pictures.redraw(new Blob(held), { size }));
    const pixels = new OffscreenCanvas(copy.width, copy.height).getContext('2d');
    pixels?.drawImage(copy, 0, 0);
    const brightness = (y: number) => pixels?.getImageData(135, y, 1, 1).data[0];
    return { size: [copy.width, copy.height], top: brightness(20), bottom: brightness(340) };
  });
  // Held upright, 4000 x 3000 becomes 3000 x 4000, and the longer side of 360 gives a width of
  // 270. The samples lie on the middle line, 20 pixels from the upper and the lower edge.
  expect(small).toEqual({ size: [270, 360], top: 255, bottom: 0 });
});
