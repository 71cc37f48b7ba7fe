/*
 * Runs the capture actions as in a browser, where the user confirms what was taken, replaces it or
 * gives up. Pictures and videos travel as files in the event or the context, not as paths. Giving
 * up counts as success here, with nothing announced, so that the run goes on. For codes the dialog
 * stays open until one is read, left as it stands or given up, and the context gets an entry each
 * time.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { createAction } from '#lib/actions/framework/testing/test-actions';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { capture, choose, events, press, useCaptures } from './testing/use-captures';

const browser = useCaptures();
/**
 * The button that confirms is the last one of its group.
 */
const OK = '.take-buttons button:last-child';
const CANCEL = '.take-buttons .take-cancel';

it('a picture of the camera is announced as it is, also as its own thumbnail', async () => {
  const report = capture('TakePicture', { formFieldKeyToUpdate: 'photos' });
  await press('.camera-shutter');
  // `img ~` fits only while a picture is shown, so this button belongs to the first picture, which
  // is dropped for a second one.
  await press('img ~ .take-sources .take-again');
  await press('.camera-shutter');
  await press(`img ~ ${OK}`);
  expect(await report).toMatchObject({ result: 'success' });
  const [{ type, data }] = events as { type: string; data: Record<string, File | string> }[];
  expect([type, data['questionKey']]).toEqual(['PictureTaken', 'photos']);
  const [picture, thumb] = [data['pictureBlob'], data['thumbBlob']] as File[];
  expect(picture.name).toMatch(/^TMP_FROM_WEB_\d+\.png$/);
  expect(thumb.name).toBe(picture.name.replace('.png', '_thumb.png'));
  // The thumbnail has the same content as the picture: it is not made smaller here.
  expect([picture.type, await picture.text(), await thumb.text()]).toEqual([
    'image/png',
    'picture',
    'picture',
  ]);
  // The room that the visit will need to keep them.
  expect([...browser.files.temporary].sort()).toEqual([picture.name, thumb.name]);
});

it('a video can be a chosen file', async () => {
  const context: Context = { formFieldKeyToUpdate: 'film' };
  const report = capture('TakeVideo', context, { videoPrefix: 'round_' });
  await choose(new File(['first'], 'a.mov'));
  // Choosing again replaces the first file, so the text at the end is `second`. Type and name are
  // new as well: `b.mov` is handed on as `video/mp4` under the prefix `round_`.
  await choose(new File(['second'], 'b.mov'));
  await press(`video ~ ${OK}`);
  expect(await report).toMatchObject({ result: 'success', content: context.videoData });
  const video = context.videoData?.videoBlob as File;
  expect([video.type, await video.text()]).toEqual(['video/mp4', 'second']);
  expect(video.name).toMatch(/^round_\d+\.mp4$/);
  expect(events).toMatchObject([{ type: 'VideoTaken', data: { questionKey: 'film' } }]);
});

// Nothing is announced and the context stays without a video, although the report is a success.
it.each(['TakePicture', 'TakeVideo'])('%s goes on when the user gives up', async (name) => {
  const context: Context = {};
  const report = capture(name, context);
  await press(CANCEL);
  expect(await report).toMatchObject({ result: 'success' });
  expect([events, context.videoData]).toEqual([[], undefined]);
});

it('tells at once when there is no room for a picture', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The message is written into this element, so the page of the test needs one.
  document.body.insertAdjacentHTML('beforeend', '<div id="app-toast" hidden></div>');
  browser.files.isFull = true;
  const report = capture('TakePicture', {});
  await press('.camera-shutter');
  // The room is needed only when the picture is confirmed; taking it works even on a full device.
  await press(`img ~ ${OK}`);
  expect(await report).toMatchObject({ result: 'error' });
  expect(document.getElementById('app-toast')?.textContent).toBe('capture_not_kept');
  expect(events).toEqual([]);
});

describe('a code', () => {
  it.each([
    { way: 'read by the camera', read: () => browser.camera.see('PUMP-1'), text: 'PUMP-1' },
    {
      way: 'left as it stands',
      // Pressed without a scan, the dialog gives the text it already holds, `example_` and a
      // number.
      read: () => press('button'),
      text: expect.stringMatching(/^example_\d+$/),
    },
    { way: 'given up', read: () => document.querySelector('dialog')?.close(), text: undefined },
  ])('$way is handed to the run', async ({ read, text }) => {
    // Closing the dialog also succeeds: the context then holds the format `QR_CODE` with an
    // undefined text.
    const context: Context = {};
    const report = capture('ScanBarcode', context);
    await vi.waitFor(() => {
      TestBed.tick();
      expect(browser.camera.isOpen).toBe(true);
    });
    await read();
    expect(await report).toMatchObject({ result: 'success', data: { format: 'QR_CODE' } });
    expect(context.barcodeData).toEqual({ text, format: 'QR_CODE' });
  });

  it('is read once for a button that was pressed twice', async () => {
    const action = createAction('ScanBarcode');
    const contexts: Context[] = [{}, {}];
    // Both runs of the same action start before anything is awaited, so the second one finds the
    // first still scanning.
    const reports = contexts.map((context) =>
      firstValueFrom(action.execute(new ActionsReport(), context)),
    );
    await vi.waitFor(() => {
      TestBed.tick();
      expect(browser.camera.isOpen).toBe(true);
    });
    // One dialog serves both runs, and the single code `PUMP-1` must reach both contexts.
    expect(document.querySelectorAll('dialog')).toHaveLength(1);
    await browser.camera.see('PUMP-1');
    await Promise.all(reports);
    expect(contexts.map(({ barcodeData }) => barcodeData?.text)).toEqual(['PUMP-1', 'PUMP-1']);
  });
});
