/*
 * Runs the phone's query service against a back end that plays prepared answers and records
 * requests, while a test platform stands in for the phone's files and uploads. A test queues its
 * answer before it subscribes, since subscribing is what sends the request, and then compares the
 * recorded request, the kept files, the log or the outcome.
 */
import { firstValueFrom } from 'rxjs';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { useBackEnd } from './testing/back-end';
import { createQueryService } from './testing/create-query-service';

const phone = useTestPlatform();
const backEnd = useBackEnd();
const log = vi.spyOn(console, 'error');
// Vitest runs a function returned from beforeEach as a cleanup, and the spy is itself a function,
// so void keeps it from being returned.
beforeEach(() => void log.mockReset().mockImplementation(() => undefined));
afterAll(() => log.mockRestore());

it('sends the files that a document names, without what only the phone knows', async () => {
  const query = createQueryService();
  const names = ['MEDIA_a/1.png', 'MEDIA_a/2.png', 'MEDIA_a/3.mp4'];
  // Each file has its own path as content: 'MEDIA_a/1.png' has 13 characters, the size expected of
  // the parts below.
  await Promise.all(names.map((name) => phone.files.write(name, new Blob([name]))));
  const document = {
    name: 'a',
    api_id: 12,
    xxx_table: 'visits',
    photos: [{ picture: names[0], thumb: names[1] }, { video: names[2] }],
  };
  await backEnd.play({ text: '{}' });
  await firstValueFrom(query.postMultipart(`${backEnd.url}/visits`, document));
  const [{ body }] = await backEnd.getRequests();
  const kept = expect.any(String);
  // The whole body is compared, so api_id and xxx_table must be absent, though both would
  // otherwise go out as texts. The number in a name is the position in the list: the video comes
  // second, hence photos_1_video.
  expect(body).toEqual({
    name: 'a',
    photos_0_picture: { file: '1.png', type: 'image/png', size: 13, name: kept },
    photos_0_thumb: { file: '2.png', type: 'image/png', size: 13, name: kept },
    photos_1_video: { file: '3.mp4', type: 'video/mp4', size: 13, name: kept },
  });
});

// The last column is what gets logged. An answer with status 200 still fails because its error is
// not empty; a missing file brings no answer, so the failure has no status either.
it.each([
  [
    'an answer that tells of an error',
    { text: '{"error": ["private"]}' },
    { name: 'private' },
    { type: 'responded', status: 200, partNames: ['name'] },
  ],
  [
    'a missing file',
    {},
    { name: 'private', photos: [{ picture: 'gone.png' }] },
    {
      type: 'error',
      reason: 'Error: There is no file gone.png',
      partNames: ['name', 'photos_0_picture'],
    },
  ],
])('fails for %s, and logs no value of the document', async (_, change, document, logged) => {
  const query = createQueryService();
  await backEnd.play(change);
  const url = `${backEnd.url}/visits`;
  const beginning = `PUT or POST Error on url ${url}`;
  await expect(firstValueFrom(query.postMultipart(url, document))).rejects.toMatchObject({
    message: expect.stringContaining(beginning),
    status: (logged as { status?: number }).status,
  });
  // For toEqual a property that is undefined counts as absent, so the blanked body needs no entry
  // in the table.
  expect(log.mock.calls[0]).toEqual([beginning, logged]);
});

it('keeps a fetched file, but not the page of a failure', async () => {
  const query = createQueryService();
  const url = `${backEnd.url}/a.png`;
  await backEnd.play({ text: 'content', times: 2 });
  const file = await firstValueFrom(query.getFile(url, 'MEDIA_a/1.png', true));
  expect(file).toEqual({ path: 'MEDIA_a/1.png', name: '1.png' });
  expect(await (await phone.files.read(file.path))?.text()).toBe('content');
  // Only the last piece of the name is used, so '../a.mp4' can't lead out of the videos folder.
  expect(await firstValueFrom(query.downloadAndSaveVideo(url, '../a.mp4'))).toBe('videos/a.mp4');

  await backEnd.play({ text: 'nothing here', status: 404 });
  await expect(firstValueFrom(query.getFile(url, 'MEDIA_a/2.png', true))).rejects.toBeTruthy();
  expect(phone.files.names()).toEqual(['MEDIA_a/1.png', 'videos/a.mp4']);
});

// Null and an empty list or object count as no error; a filled one or a text does. The document is
// empty, so nothing in the answer can pass for an echo of it.
it.each([
  [{ error: null, errors: [], remark: 'an error in the lift' }, true],
  [{ errors: {}, status: 'ok' }, true],
  [{ errors: ['too long'] }, false],
  [{ errors: { name: 'too long' } }, false],
  [{ errors: 'too long' }, false],
  [{ api_id: 1, status: 'error' }, false],
])('reads in the answer %j whether the document was taken: %j', async (answer, isTaken) => {
  await backEnd.play({ text: JSON.stringify(answer) });
  const reply = firstValueFrom(createQueryService().postMultipart(`${backEnd.url}/visits`, {}));
  expect(await reply.catch(() => 'refused')).toEqual(isTaken ? answer : 'refused');
});

// A field equal to the document's is an echo, not a report. Both are compared as text, so 12
// matches '12' and [7] matches '[7]'.
it.each([
  [
    { status: 'error', error: 12, errors: [7] },
    { status: 'error', error: '12', errors: '[7]' },
    true,
  ],
  [{ status: 'error' }, { status: 'open' }, false],
  [{ error: 'too long' }, { error: 'E12' }, false],
])(
  'reads in the answer %j to the document %j whether that was taken: %j',
  async (answer, document, isTaken) => {
    await backEnd.play({ text: JSON.stringify(answer) });
    const reply = createQueryService().postMultipart(`${backEnd.url}/visits`, document);
    expect(await firstValueFrom(reply).catch(() => 'refused')).toEqual(
      isTaken ? answer : 'refused',
    );
  },
);
