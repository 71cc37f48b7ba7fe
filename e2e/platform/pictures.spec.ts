import { expect, test } from '@playwright/test';
import type { Observable } from 'rxjs';
import type { Platform } from '../../src/platform/platform.ts';
import { servePlatformPage, type PlatformPage } from './platform-page.ts';

declare const platform: Platform;
declare const mediaService: {
  resizeImage(source: string, target: string, size: object): Observable<void>;
  rotateImage(source: string, target: string, degrees: number): Observable<void>;
};
declare const firstValueFrom: <Value>(stream: Observable<Value>) => Promise<Value>;

let site: PlatformPage;

test.beforeAll(async () => {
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
      const file = (await platform.files.read(name)) ?? new Blob();
      const { width, height } = await createImageBitmap(file);
      return `${file.type} ${width} x ${height}`;
    };
    const isLight = async (name: string, x: number, y: number) => {
      const context = new OffscreenCanvas(100, 100).getContext('2d');
      const file = (await platform.files.read(name)) ?? new Blob();
      context?.drawImage(await createImageBitmap(file), 0, 0);
      return (context?.getImageData(x, y, 1, 1).data[0] ?? 0) > 128;
    };
    // Only its left half is dark.
    const picture = new OffscreenCanvas(400, 200);
    const pen = picture.getContext('2d') as OffscreenCanvasRenderingContext2D;
    pen.fillRect(0, 0, 200, 200);
    pen.fillStyle = 'white';
    pen.fillRect(200, 0, 200, 200);
    await platform.files.write('MEDIA_shop/a.png', await picture.convertToBlob());
    const before = await measure('MEDIA_shop/a.png');
    await firstValueFrom(
      mediaService.resizeImage('MEDIA_shop/a.png', 'MEDIA_shop/a.png', { maxDim: 100 }),
    );
    await firstValueFrom(mediaService.rotateImage('MEDIA_shop/a.png', 'MEDIA_shop/b.png', 90));
    return [
      before,
      await measure('MEDIA_shop/a.png'),
      await measure('MEDIA_shop/b.png'),
      `top ${await isLight('MEDIA_shop/b.png', 25, 10)}, bottom ${await isLight('MEDIA_shop/b.png', 25, 90)}`,
    ];
  });
  expect(sizes).toEqual([
    'image/png 400 x 200',
    'image/jpeg 100 x 50',
    'image/jpeg 50 x 100',
    'top false, bottom true',
  ]);
});
