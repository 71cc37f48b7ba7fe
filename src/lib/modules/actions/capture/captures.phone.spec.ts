/*
 * Runs the capture actions as on a phone, for pictures, videos and codes, and the action that
 * rotates the screen. `capture` starts an action and gives the promise of its report. The case
 * then presses buttons of the camera page, chooses a file or lets the test camera see a code, and
 * only afterwards awaits the report, which would otherwise wait for a page that nobody uses.
 * Checked are the report, the events, the files on the phone and the context, into which videos
 * and codes are written.
 */
import { TestBed } from '@angular/core/testing';
import type { Context } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { capture, choose, events, press, useCaptures } from './testing/use-captures';

const phone = useCaptures();
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  // The code becomes part of the folder for pictures, expected below as `MEDIA_shop`.
  vi.spyOn(StaticConfig, 'configCode', 'get').mockReturnValue('shop');
});

const CANCEL = '.camera-close';
const SHUTTER = '.camera-shutter';
/**
 * Files under `app/` are not captures and would spoil the counts.
 */
const getCaptures = () => phone.files.names().filter((name) => !name.startsWith('app/'));
/**
 * Makes a new context for each run, because actions write their results into it.
 */
const forPhotos = (): Context => ({ formFieldKeyToUpdate: 'photos', controlId: 'question-1' });

describe('a picture', () => {
  it('is kept with its thumbnail, until the form decides, and announced', async () => {
    const report = capture('TakePicture', forPhotos());
    await press(SHUTTER);
    expect(await report).toMatchObject({ result: 'success' });
    const [{ data }] = events as { data: { picturePath: string } }[];
    // Without its ending the name serves for both files: `_thumb.png` is added to it for the
    // thumbnail.
    const name = data.picturePath.replace('.png', '');
    expect(name).toMatch(/^MEDIA_shop\/TMP_FROM_DEVICE_\d+$/);
    expect(events).toEqual([
      {
        type: 'PictureTaken',
        data: {
          picturePath: `${name}.png`,
          thumbPath: `${name}_thumb.png`,
          questionKey: 'photos',
          controlId: 'question-1',
        },
      },
    ]);
    // Both files must still be marked as temporary. Sorting puts `.png` before `_thumb.png`, as
    // the dot comes before the underscore.
    expect([...phone.files.temporary].sort()).toEqual([`${name}.png`, `${name}_thumb.png`]);
    const sizes = await Promise.all(
      getCaptures().map(async (file) => (await phone.files.read(file))?.text()),
    );
    // The test phone writes the options of a resize into the file as JSON, so the text tells the
    // size and quality asked for: 1200 at 100 for the picture, 360 at 90 for its thumbnail.
    expect(sizes.map((text) => JSON.parse(text ?? ''))).toEqual([
      { size: { maxDim: 1200 }, quality: 100 },
      { size: { maxDim: 360 }, quality: 90 },
    ]);
  });

  // With an empty problem the camera opens and the user just leaves, which reads `cancelled`.
  // Otherwise the report carries the reason shown on the page, and an error without a text of its
  // own becomes `camera_failed`.
  it.each([
    { problem: '', message: 'cancelled' },
    { problem: 'NotAllowedError', message: 'camera_refused' },
    { problem: 'NotFoundError', message: 'camera_missing' },
    { problem: 'NotReadableError', message: 'camera_failed' },
  ])('is none when the user leaves the camera: $message', async ({ problem, message }) => {
    phone.camera.problem = problem;
    const report = capture('TakePicture', forPhotos());
    if (problem) {
      // Waits for the message before leaving: the page reports a problem only once it knows of it,
      // and an earlier press would read `cancelled`.
      await vi.waitFor(() => {
        TestBed.tick();
        expect(document.querySelector('dialog [role=alert]')?.textContent).toBe(message);
      });
    }
    await press(CANCEL);
    expect(await report).toMatchObject({ result: 'error', errorMessages: message });
    expect([events, getCaptures(), phone.camera.isOpen]).toEqual([[], [], false]);
  });

  it('can be a file where there is no camera', async () => {
    phone.camera.problem = 'NotFoundError';
    const report = capture('TakePicture', forPhotos());
    // The chosen file takes the place of the shutter; the rest of the run is the same.
    await choose(new File(['picture'], 'a.jpg'));
    expect(await report).toMatchObject({ result: 'success' });
    expect(events).toHaveLength(1);
  });

  it('that does not fit is told at once, and leaves nothing behind', async () => {
    phone.files.isFull = true;
    const report = capture('TakePicture', forPhotos());
    await press(SHUTTER);
    expect(await report).toMatchObject({ result: 'error', errorMessages: 'No room left' });
    expect(phone.device.toasts).toMatchObject([{ text: 'capture_not_kept' }]);
    // Neither the picture nor its thumbnail may stay behind when the pair can't be kept.
    expect([events, getCaptures()]).toEqual([[], []]);
  });

  it('belongs to its own request, whatever others ask meanwhile', async () => {
    const first = capture(
      'TakePicture',
      { formFieldKeyToUpdate: 'a' },
      { pictureMaxDimension: 800 },
    );
    const second = capture('TakePicture', { formFieldKeyToUpdate: 'b' });
    // The first press answers the later request, so `b` is announced before `a`.
    await press(SHUTTER);
    await second;
    await press(SHUTTER);
    await first;
    expect(events.map(({ data }) => (data as { questionKey: string }).questionKey)).toEqual([
      'b',
      'a',
    ]);
    // The last event belongs to the first request. Its file has to show 800, the size set for that
    // request alone.
    const [{ data }] = events.slice(-1) as { data: { picturePath: string } }[];
    expect(await (await phone.files.read(data.picturePath))?.text()).toContain('800');
    // Two pictures, each with its thumbnail.
    expect(getCaptures()).toHaveLength(4);
  });
});

it('a video is there for the actions that follow', async () => {
  const context: Context = { formFieldKeyToUpdate: 'film' };
  const actionList = {
    class: 'ActionList',
    object: {
      actions: [
        {
          class: 'ExecuteExpression',
          object: { id: 'E', expression: 'currentRoute = videoData.videoPath' },
        },
      ],
    },
  };
  const report = capture('TakeVideo', context, { videoPrefix: 'round_', actionList });
  await press(SHUTTER);
  // The first press began the video; this one ends it.
  await press('.camera-running');
  const video = {
    videoPath: expect.stringMatching(/^videos\/round_\d+\.mp4$/),
    questionKey: 'film',
  };
  expect(await report).toMatchObject({ result: 'success', content: video });
  expect(context.videoData).toEqual(video);
  expect(events).toMatchObject([{ type: 'VideoTaken', data: video }]);
  // A video has no thumbnail, so its file is the only one.
  expect(getCaptures()).toEqual([context.videoData?.videoPath]);
});

describe('a code', () => {
  it('is left to the run', async () => {
    const context: Context = { formFieldKeyToUpdate: 'serial' };
    const report = capture('ScanBarcode', context);
    // The page opens the camera after a wait, and a code can be seen only when it is open.
    await vi.waitFor(() => expect(phone.camera.isOpen).toBe(true));
    phone.camera.see('4006381333931', 'EAN_13');
    const code = { text: '4006381333931', format: 'EAN_13' };
    expect(await report).toMatchObject({ result: 'success', data: code });
    expect(context).toMatchObject({ formFieldKeyToUpdate: 'serial', barcodeData: code });
  });

  it('is none when the user leaves the scanner', async () => {
    const context: Context = {};
    const report = capture('ScanBarcode', context);
    await press(CANCEL);
    expect(await report).toMatchObject({ result: 'error', errorMessages: 'cancelled' });
    expect(context.barcodeData).toBeUndefined();
  });

  it('is typed on a page of its own in the test mode', async () => {
    const context: Context = {};
    const send = (scanValue: string) =>
      TestBed.inject(TransferService).sendDynamicEvent({ type: 'ScanDone', data: { scanValue } });
    const report = capture('ScanBarcode', context, { evalMobileTestMode: '1 === 1' });
    // Sent before the page listens, so it must be lost and not be taken for the answer.
    send('too early');
    await vi.waitFor(() => {
      // Sent again in each round, as the case can't tell when the page begins to listen. The typed
      // text is reported with the format `QR_CODE`.
      send('typed');
      expect(context.barcodeData).toBeDefined();
    });
    expect(await report).toMatchObject({ data: { text: 'typed', format: 'QR_CODE' } });
  });
});

// The names are matched exactly: `setportrait` with a small p gives the screen no order, and the
// action still succeeds.
it.each([
  { actionType: 'enableRotation', orders: ['release'] },
  { actionType: 'disableRotation', orders: ['current'] },
  { actionType: 'setPortrait', orders: ['portrait'] },
  { actionType: 'setLandscapeAndDisable', orders: ['landscape'] },
  { actionType: 'setportrait', orders: [] },
])('$actionType tells the screen $orders', async ({ actionType, orders }) => {
  const { rotation } = phone;
  expect(await capture('Rotation', {}, { actionType })).toMatchObject({ result: 'success' });
  // Each call of `release` is turned into a word, while a call of `hold` counts with its argument.
  // After `flat`, one `hold('portrait')` reads `['portrait']`.
  const given = [...rotation.release.mock.calls.map(() => 'release'), ...rotation.hold.mock.calls];
  expect(given.flat()).toEqual(orders);
});
