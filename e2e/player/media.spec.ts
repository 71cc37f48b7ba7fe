/*
 * Tests taking, marking, scanning, recording and keeping pictures and videos in a Chromium that
 * sees a made-up scene through its camera. A test starts the browser with a profile in its own
 * output folder, opens a visit, works on it and lets it be saved, then looks at the page and, in
 * some tests, at the files in the browser's database. Starting the browser twice within a test
 * plays a restart. The tests share one project, except the one on refused writes, which serves its
 * own with a database that turns down a certain note.
 */
import { chromium, expect, test } from '@playwright/test';
import type { BrowserContext, Page } from '@playwright/test';
import { findBrowser } from '../../scripts/browser.mjs';
import { createBoard, createCode, showToCamera } from '../fake-camera.ts';
import type { Scene } from '../fake-camera.ts';
import { button, flow, listVisits, page as pageOf, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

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
  // The paths lie in the output folder of the running test, so a second call in it finds the
  // profile again, while another test gets one of its own.
  return chromium.launchPersistentContext(info.outputPath('profile'), {
    executablePath: findBrowser(),
    args: await showToCamera(info.outputPath('scene.y4m'), scene),
    locale: 'en-GB',
    viewport: { width: 390, height: 760 },
    hasTouch: true,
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
  // The function runs in the page and sees nothing of this module, so the build goes in as an
  // argument.
  return page.evaluate(async (isWeb) => {
    // The web build keeps records with a name in them, while the phone build uses the names as
    // keys, so they are read in two ways.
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
  // The count is taken before the press, so this works for the first picture and for later ones,
  // and its end means that the new one is on the page.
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
    await takePicture(page, build);
    await expect(page.locator('.media-img').last()).toBeInViewport({ ratio: 0.9 });
    // Of three pictures the last goes now and the second after the marking, so the first, which is
    // marked on the phone, stays.
    await page.getByRole('button', { name: 'Remove' }).last().click();
    await page.getByRole('button', { name: 'OK' }).click();
    if (build === 'phone') {
      // Whoever presses twice gets one editor.
      await page.getByRole('button', { name: 'Mark the picture' }).first().dblclick();
      const canvas = page.locator('canvas');
      await canvas.dragTo(canvas, {
        sourcePosition: { x: 20, y: 20 },
        targetPosition: { x: 70, y: 20 },
      });
      // Going back with the editor open raises a question, and "Stay" has to keep the editor and
      // the line drawn so far.
      await page.goBack();
      await page.getByRole('button', { name: 'Stay' }).click();
      await page.getByRole('button', { name: 'Text' }).click();
      await canvas.tap({ position: { x: 20, y: 60 } });
      await expect(page.getByRole('textbox', { name: 'Text' })).toBeFocused();
      // Belongs to the picture without a press on "OK".
      await page.keyboard.type('███');
      await page.getByRole('button', { name: 'Done' }).click();
      await expect(page.locator('dialog')).toHaveCount(0);
    }
    await page.getByRole('button', { name: 'Remove' }).last().click();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(1);
    // A visit saves by itself.
    await page.goBack();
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
    // One picture leaves two files. Files of the two that were removed would raise the count, up
    // to 6.
    expect(names).toHaveLength(2);
    expect(names.join()).toMatch(/visit-photos_\d+\.png,.*visit-photos_\d+\.png$/);
    if (build === 'phone') {
      // The line and the text are red, the board below is black and white.
      const colours = await picture.evaluate((image: HTMLImageElement) => {
        const context = new OffscreenCanvas(360, 270).getContext('2d')!;
        context.drawImage(image, 0, 0);
        // In the editor the line ran from 20 to 70 across at height 20, and the text was placed at
        // height 60. The points at 40 across, 18 and 55 down, should fall on the line and on the
        // text.
        return [18, 55].map((y) => [...context.getImageData(40, y, 1, 1).data]);
      });
      for (const [red, green] of colours) {
        // Black, white and grey have as much red as green, so only a mark can set the two more
        // than 100 apart.
        expect(red).toBeGreaterThan(green + 100);
      }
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
    // Two seconds are recorded so that the seek to second 1 lands inside the video.
    await expect(page.getByRole('timer')).toHaveText('0:02');
    await page.getByRole('button', { name: 'Stop recording' }).click();
    if (build === 'web') {
      await page.getByRole('button', { name: 'OK' }).click();
    }
    await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(1);
    // A visit saves by itself.
    await page.goBack();
    await expect(page.getByText('Oven, yearly check')).toBeVisible();

    page = await openVisit(browser, build);
    await page.getByRole('button', { name: 'Show' }).click();
    const time = await page.locator('dialog video').evaluate(async (player: HTMLVideoElement) => {
      player.currentTime = 1;
      // The event comes in a later task, so the handler is in time although the seek has already
      // begun.
      await new Promise((resolve) => (player.onseeked = resolve));
      return player.currentTime;
    });
    expect(time).toBe(1);
    await browser.close();
  });
}

test('the network may go before the first form with pictures is opened, web', async () => {
  const browser = await startBrowser(await createCode('EAN13', '4006381333931'));
  const [page] = browser.pages();
  // Waits until the network is quiet, so that what the program fetches ahead is there before the
  // line is cut. Camera, scanner and recorder then have to work from that.
  await page.goto(project.web, { waitUntil: 'networkidle' });
  await page.getByText('Oven, yearly check').waitFor();
  await browser.setOffline(true);

  await page.getByText('Boiler, change the filter').click();
  await takePicture(page, 'web');
  await page.getByRole('button', { name: 'Scan' }).click();
  const number = page.getByRole('textbox', { name: 'Serial number' });
  await expect(number).toHaveValue('4006381333931');
  await page.getByRole('button', { name: 'Record', exact: true }).click();
  await page.getByRole('button', { name: 'Start recording' }).click();
  await expect(page.getByRole('timer')).toHaveText('0:01');
  await page.getByRole('button', { name: 'Stop recording' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  const pictures = page.locator('.media-img');
  // One is the picture and the other stands for the video. The count comes first because "every"
  // is true for an empty list, and the check below would pass without any pictures.
  await expect(pictures).toHaveCount(2);
  const areSeen = () =>
    pictures.evaluateAll((images: HTMLImageElement[]) =>
      images.every(({ naturalWidth }) => naturalWidth > 0),
    );
  await expect.poll(areSeen).toBe(true);
  // A visit saves by itself.
  await page.goBack();
  await expect(page.getByText('Oven, yearly check')).toBeVisible();
  await browser.close();
});

/** Visits with pictures, which can be edited, copied and shared. Nobody may store the note "no". */
function servePictures(): Promise<TestProject> {
  // New, opened and copied visits share this form. The link back runs only if the action "submit"
  // succeeded, so after a refused write the form stays open and can be saved again with another
  // note.
  const editVisit = (route: string) =>
    pageOf(route, [
      piece('Form', {
        elements: [
          piece('MediaQuestion', {
            key: 'photos',
            multiple: true,
            button: button('Take', piece('TakePicture')),
          }),
          piece('LabelAndTextQuestion', { key: 'note', label: 'Note', order: 1 }),
          piece('SubmitButton', {
            text: 'Save',
            order: 2,
            actionList: piece('ActionList', {
              actions: [
                piece('SubmitForm', { id: 'submit', type: 'storeDB', database: 'visit' }),
                piece('Link', {
                  type: 'HistoryPage',
                  queueOrder: 1,
                  executionConditions: [
                    piece('ExecutionCondition', {
                      type: 'resultWithIdHasResult',
                      actionId: 'submit',
                      result: 'success',
                    }),
                  ],
                }),
              ],
            }),
          }),
        ],
      }),
    ]);
  const copies = listVisits('"copy " + pageData.document.note');
  const copy = piece('Link', { route: 'copy' });
  copies.object['tapAction'] = piece('PressAction', { type: 'action', actions: [copy] });
  // The single quotes keep the placeholder as it is, so that the player fills it in for the shared
  // visit.
  const picture = '`MEDIA_maintenance01/${selectedDocument.photos[0].picture.fileName}`';
  const share = piece('ShareContent', { evalText: '"The plate"', evalImage: picture });
  const shares = piece('ListBasic', { database: 'visit', elements: [button('Share', share)] });
  const home = pageOf('home', [
    button('New', piece('Link', { route: 'new' })),
    listVisits('`visit ${pageData.document.note}`'),
    copies,
    shares,
  ]);
  // Puts the visit that home stored under "visit" into the form as its base, and tells the form
  // whether to edit or duplicate it. Within this function it hides the helper of the same name
  // above.
  const openVisit = (route: string, formType: string) => ({
    routes: [route],
    type: 'read',
    readVariables: [
      { type: 'constantValue', value: formType, key: 'formData.formType' },
      { type: 'storedVariable', value: 'visit', key: 'formData.baseDocument' },
    ],
  });
  // The table has to come before the trigger on it. The trigger looks at updates only, so it does
  // not refuse a new visit, and its abort undoes the statement, which leaves the stored visit as
  // it was.
  const migrations: Piece['object'][] = [
    {
      type: 'createTable',
      tableName: 'visit',
      fields: [
        { name: 'note', type: 'TEXT' },
        { name: 'photos', type: 'IMAGE' },
      ],
    },
    {
      type: 'customSQL',
      customSql: `CREATE TRIGGER refuse BEFORE UPDATE ON visit WHEN NEW.note = 'no'
        BEGIN SELECT RAISE(ABORT, 'refused'); END`,
    },
  ];
  return serveProject([home, ...['new', 'visit', 'copy'].map(editVisit)], {
    databaseManager: piece('DatabaseManager', {
      migrations: Object.fromEntries(
        migrations.map((each, id) => [id + 1, { ...each, id: `${id + 1}` }]),
      ),
    }),
    ...flow(
      {
        routes: ['home'],
        type: 'write',
        writeVariables: [{ type: 'contextElement', value: 'selectedDocument', key: 'visit' }],
      },
      openVisit('visit', 'edit'),
      openVisit('copy', 'duplicate'),
    ),
  });
}

for (const build of BUILDS) {
  test(`neither a refused write nor a copy takes pictures from a visit, ${build}`, async () => {
    const pictures = await servePictures();
    const browser = await startBrowser(createBoard(800, 600, 100));
    const [page] = browser.pages();
    const save = async (note: string) => {
      await page.getByRole('textbox', { name: 'Note' }).fill(note);
      await page.getByRole('button', { name: 'Save' }).click();
    };
    const removePicture = async () => {
      // Waits until the form has both pictures of the visit, or a press could come before they are
      // filled in.
      await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(2);
      await page.getByRole('button', { name: 'Remove' }).first().click();
      await page.getByRole('button', { name: 'OK' }).click();
      await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(1);
    };
    await page.goto(pictures[build]);
    await page.getByRole('button', { name: 'New' }).click();
    await takePicture(page, build);
    await takePicture(page, build);
    await save('a');

    await page.getByText('copy a').click();
    await removePicture();
    await save('b');
    await expect(page.getByText('visit b')).toBeVisible();
    // Visit a has two pictures and its copy b has one, at two files each: 4 + 2 = 6.
    expect(await readMediaFiles(page, build)).toHaveLength(6);

    await page.getByText('visit a').click();
    await removePicture();
    const refusal = page.waitForEvent('console', (message) => message.text().includes('refused'));
    await save('no');
    await refusal;
    // The picture is already gone from the form, but as the write was refused, the stored visit
    // still needs its files.
    expect(await readMediaFiles(page, build)).toHaveLength(6);
    await save('c');
    await expect(page.getByText('visit c')).toBeVisible();
    // Now visit a has one picture less, which takes 2 files from the 6. They may go after the page
    // has changed, hence the poll.
    await expect.poll(() => readMediaFiles(page, build)).toHaveLength(4);

    if (build === 'phone') {
      // Replaces the browser's own sharing by a note on the page body, which the test can read:
      // the text and the type of the first file.
      await page.evaluate(() => {
        const share = async ({ text, files }: ShareData) =>
          document.body.setAttribute('data-shared', `${text}, ${files?.[0].type}`);
        Object.assign(navigator, { canShare: () => true, share });
      });
      await page.getByRole('button', { name: 'Share' }).first().click();
      await expect(page.locator('body')).toHaveAttribute('data-shared', 'The plate, image/jpeg');
    }
    await browser.close();
    // The hook at the end closes only the shared project.
    await pictures.close();
  });
}
