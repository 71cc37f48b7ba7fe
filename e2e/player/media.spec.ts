import { chromium, expect, test, type BrowserContext, type Page } from '@playwright/test';
import { findBrowser } from '../../scripts/browser.mjs';
import { createBoard, createCode, showToCamera, type Scene } from '../fake-camera.ts';
import { serveProject, type TestProject } from './test-project.ts';

const BUILDS = ['web', 'phone'] as const;
type Build = (typeof BUILDS)[number];

// A camera that is only pretended keeps a core busy.
test.slow();

let project: TestProject;
test.beforeAll(async () => (project = await serveProject()));
test.afterAll(() => project.close());

/** Starts the browser with what it kept the last time, and a camera that sees the scene. */
async function startBrowser(scene: Scene): Promise<BrowserContext> {
  const info = test.info();
  return chromium.launchPersistentContext(info.outputPath('profile'), {
    executablePath: findBrowser(),
    args: await showToCamera(info.outputPath('scene.y4m'), scene),
    locale: 'en-GB',
    viewport: { width: 390, height: 760 },
  });
}

async function openVisit(browser: BrowserContext, build: Build): Promise<Page> {
  const [page] = browser.pages();
  await page.goto(project[build]);
  await page.getByText('Boiler, change the filter').click();
  return page;
}

/** The names of the pictures and videos that the browser keeps. */
function readMediaFiles(page: Page, build: Build): Promise<string[]> {
  return page.evaluate(async (isWeb) => {
    const [database, store] = isWeb ? ['TavloappMedias', 'main'] : ['platform', 'files'];
    const read = <Answer>(request: IDBRequest<Answer>) =>
      new Promise<Answer>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const files = (await read(indexedDB.open(database))).transaction(store).objectStore(store);
    const keys = isWeb
      ? (await read<{ name: string }[]>(files.getAll())).map(({ name }) => name)
      : ((await read(files.getAllKeys())) as string[]);
    return keys.filter((name) => /MEDIA|TMP|pictures|videos/.test(name));
  }, build === 'web');
}

async function takePicture(page: Page, build: Build): Promise<void> {
  const count = await page.getByRole('button', { name: 'Remove' }).count();
  await page.getByRole('button', { name: 'Take', exact: true }).click();
  await page.getByRole('button', { name: 'Take the picture' }).click();
  if (build === 'web') {
    await page.getByRole('button', { name: 'OK' }).click();
  }
  await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(count + 1, {
    timeout: 20_000,
  });
}

for (const build of BUILDS) {
  test(`pictures of a visit are there after a restart, and nothing else, ${build}`, async () => {
    const scene = createBoard(800, 600, 100);
    let browser = await startBrowser(scene);
    let page = await openVisit(browser, build);
    await takePicture(page, build);
    await takePicture(page, build);
    if (build === 'phone') {
      await page.getByRole('button', { name: 'Mark the picture' }).first().click();
      const canvas = page.locator('canvas');
      await canvas.dragTo(canvas, {
        sourcePosition: { x: 20, y: 20 },
        targetPosition: { x: 70, y: 20 },
      });
      await page.getByRole('button', { name: 'Done' }).click();
      await expect(page.locator('dialog')).toHaveCount(0);
    }
    await page.getByRole('button', { name: 'Remove' }).last().click();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(1);
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    await browser.close();

    browser = await startBrowser(scene);
    page = await openVisit(browser, build);
    const picture = page.locator('.media-img');
    await expect(picture).toHaveCount(1);
    await expect
      .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
      .toBe(360);
    const names = await readMediaFiles(page, build);
    expect(names).toHaveLength(2);
    expect(names.join()).toMatch(/visit-photos_\d+\.png,.*visit-photos_\d+\.png$/);
    if (build === 'phone') {
      // The mark lies on a white square.
      const colour = await picture.evaluate((image: HTMLImageElement) => {
        const context = new OffscreenCanvas(360, 270).getContext('2d');
        context?.drawImage(image, 0, 0);
        return [...(context?.getImageData(40, 18, 1, 1).data ?? [])];
      });
      expect(colour[0]).toBeGreaterThan(colour[1] + 100);
    }
    await browser.close();
  });

  test(`a printed number is scanned into its field, ${build}`, async () => {
    const browser = await startBrowser(await createCode('EAN13', '4006381333931'));
    const page = await openVisit(browser, build);
    await page.getByRole('button', { name: 'Scan' }).click();
    await expect(page.getByRole('textbox', { name: 'Serial number' })).toHaveValue(
      '4006381333931',
      { timeout: 20_000 },
    );
    await browser.close();
  });

  test(`a video is played from its middle after a restart, ${build}`, async () => {
    const browser = await startBrowser(createBoard(640, 480, 80));
    let page = await openVisit(browser, build);
    await page.getByRole('button', { name: 'Record', exact: true }).click();
    await page.getByRole('button', { name: 'Start recording' }).click();
    await expect(page.getByRole('timer')).toHaveText('0:02');
    await page.getByRole('button', { name: 'Stop recording' }).click();
    if (build === 'web') {
      await page.getByRole('button', { name: 'OK' }).click();
    }
    await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(1);
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Oven, yearly check')).toBeVisible();

    page = await openVisit(browser, build);
    await page.getByRole('button', { name: 'Show' }).click();
    const time = await page.locator('dialog video').evaluate(async (player: HTMLVideoElement) => {
      player.currentTime = 1;
      await new Promise((resolve) => (player.onseeked = resolve));
      return player.currentTime;
    });
    expect(time).toBe(1);
    await browser.close();
  });
}
