/*
 * Tests how documents with pictures and films travel between several devices and a simulated back
 * end, all within one process. The usual path is that a text is kept as a media file, a document
 * naming it is created and synchronised, and another database is opened to play a second device.
 * The outcome is then read from the tables of the back end or from the device. The helpers work on
 * the database opened last, whereas a database opened through the platform is addressed by its
 * name, so the order of these calls decides which device acts.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import {
  create,
  events,
  openDatabase,
  read,
} from '#lib/actions/submit-form/testing/test-documents';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { TIMERS } from '#lib/shared/timers';
import { createTable, field } from '#lib/storage/database/testing/test-schema';
import type { LocalFile, MediaPart } from '#lib/storage/files/media-value';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import {
  synchronize,
  table,
  useSynchronisation,
} from '#lib/synchronisation/testing/test-synchronisation';
import { platform } from '#platform';
import { FileManagerService } from '#variant/storage/files/file-manager.service';

/**
 * Pictures and films are both here because their entries differ: one of photos has a picture and a
 * thumb, one of film has only a video.
 */
const ROOFS = createTable(
  '01',
  'roof',
  field('api_id', 'INTEGER'),
  field('name'),
  field('note'),
  field('photos', 'IMAGE'),
  field('film', 'VIDEO'),
);
/** Its columns have the names that the bookkeeping of a synchronisation uses. */
const FILES = createTable(
  '02',
  'fetched',
  ...['tableName', 'localId', 'webTime', 'rowTime', 'changes', 'isIncomplete'].map((name) =>
    field(name),
  ),
  ...['sent', 'sentChanges', 'key', 'field', 'fileName', 'value', 'dated'].map((name) =>
    field(name),
  ),
  field('api_id', 'INTEGER'),
  field('picture', 'IMAGE'),
);
/**
 * Its tables can be read and changed directly, which stands for the work of other people. What is
 * given to play() alters the replies, and play() without arguments ends that. Taking the requests
 * before a run makes the next count cover that run alone.
 */
const backEnd = useSynchronisation(ROOFS, FILES);

// Vitest calls a function that a beforeEach hook returns as its clean-up, and a spy is a function.
// The void keeps it from being returned.
beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

/**
 * Is not reset between tests, so equal texts still get names of their own: keeping "roof" twice
 * from the start gives roof-0.png and roof-1.png.
 */
let kept = 0;

/** Keeps a text as if it were a picture. */
async function keep(text: string): Promise<LocalFile> {
  // The object database of the tests outlives each of them.
  const file = { fileName: `${text}-${kept++}.png`, origin: 'media' };
  // On the web the file goes through the service of the application; elsewhere it is written
  // straight to the folder of the current configuration. Either way the returned name and origin
  // suffice to load it again.
  if (Config.IS_WEB) {
    const files = TestBed.inject(FileManagerService);
    await firstValueFrom(files.saveFile(new Blob([text]) as never, file.fileName, 'media'));
  } else {
    await platform.files.write(
      `MEDIA_${StaticConfig.configCode}/${file.fileName}`,
      new Blob([text]),
    );
  }
  return file;
}

/** The documents with the texts of their pictures in place of the files. */
async function readRoofs(): Promise<unknown[]> {
  const files = TestBed.inject(FileManagerService);
  // Turns one part of an entry into its text, so that ['thumb', file] becomes ['thumb', 'small
  // roof']. A loaded file brings its content along or only a path to read it from, hence the two
  // ways. Without any content the text is undefined, which a strict comparison with a text
  // notices.
  const readPart = async ([part, file]: [string, LocalFile]) => {
    const loaded = await firstValueFrom(files.loadFile(file));
    const content = loaded?.fileBlob ?? (await platform.files.read(loaded?.filePath ?? ''));
    return [part, await content?.text()];
  };
  const documents = await read('roof');
  // Parts that an entry lacks stay absent from the result, so it also shows which files a device
  // holds. Each document needs a list in its photos, as null has no map().
  return Promise.all(
    documents.map(async ({ name, photos }) => ({
      name,
      photos: await Promise.all(
        (photos as Record<MediaPart, LocalFile>[]).map(async (entry) =>
          Object.fromEntries(await Promise.all(Object.entries(entry).map(readPart))),
        ),
      ),
    })),
  );
}

// The photos of each case are what the second device should end up with; whatever else the case
// contains goes to the table as its settings.
it.each([
  { downloadPicturesAndThumbs: true, photos: [{ picture: 'roof', thumb: 'small roof' }] },
  { downloadPicturesAndThumbs: false, photos: [{ thumb: 'small roof' }] },
])('brings what is wanted of a picture: $photos', async ({ photos, ...settings }) => {
  const picture = { picture: await keep('roof'), thumb: await keep('small roof') };
  await create('roof', { name: 'a', photos: [picture], xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await openDatabase('other');
  await synchronize([table('roof', settings)]);
  expect(await readRoofs()).toEqual([{ name: 'a', photos }]);

  // The back end keeps the picture when a device sends the document that has only the thumbnail.
  const sent = backEnd.tables.all('roof')[0]['photos'];
  // Only the name changes on the device. The comparison with the value saved beforehand shows that
  // the back end still has both file names, even where the device holds nothing but the thumbnail.
  await (await platform.databases.open('other')).run(`UPDATE roof SET name = 'b'`);
  await synchronize([table('roof', settings)]);
  expect(backEnd.tables.all('roof')).toMatchObject([{ name: 'b', photos: sent }]);
  // With nothing left to exchange, a run makes a single request, the one for the documents. A
  // second fetch of a file or another sending would lengthen the list.
  await backEnd.takeRequests();
  await synchronize([table('roof', settings)]);
  expect((await backEnd.takeRequests()).map(({ url }) => url)).toEqual([
    '/back-end/test/roof/documents',
  ]);
});

it('brings back a document that the back end has lost from where its pictures are', async () => {
  const photos = [{ picture: await keep('roof'), thumb: await keep('small roof') }];
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await openDatabase('other');
  await synchronize([table('roof')]);
  backEnd.tables.remove('roof', 1);
  // The statement has no condition because each device holds this one document only. Opening the
  // device first matters, since the synchronisation that follows works for the database opened
  // last.
  const change = async (device: string, name: string) => {
    await openDatabase(device);
    await (await platform.databases.open(device)).run(`UPDATE roof SET name = '${name}'`);
    await synchronize([table('roof')]);
  };
  // The second device has the document but not its full picture, so its change does not recreate
  // the row. The first device, where both files were kept, brings it back under the same api_id.
  await change('other', 'b');
  expect(backEnd.tables.all('roof')).toEqual([]);
  await change('project', 'c');
  expect(backEnd.tables.all('roof')).toMatchObject([
    { api_id: 1, name: 'c', photos: expect.stringContaining('picture') },
  ]);
});

it('stores documents without the files that it cannot fetch, and says so', async () => {
  // These names are written into the tables without any file being kept for them. Three files are
  // named in all, yet two failures are expected below: one for the thumbnail and one for the film.
  const names = JSON.stringify([{ picture: 'a.png', thumb: 'b.png' }]);
  backEnd.tables.insert('roof', { name: 'a', photos: names });
  backEnd.tables.insert('roof', { name: 'b', film: JSON.stringify([{ video: 'c.mp4' }]) });
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'success' });
  const [first, second] = await read('roof');
  // The expected parts are texts ending in the file name, not file objects, for stringMatching
  // accepts nothing but strings. The document is thus stored and still tells what its file is
  // called.
  expect(first['photos']).toMatchObject([{ thumb: expect.stringMatching(/b\.png$/) }]);
  expect(second['film']).toMatchObject([{ video: expect.stringMatching(/c\.mp4$/) }]);
  const { errors } = TestBed.inject(SyncReportService).getDistantLogReport();
  expect(errors.downloadMedia).toHaveLength(2);

  // Their names are no files to send.
  await (await platform.databases.open('project')).run(`UPDATE roof SET name = 'c'`);
  // The statement renames both documents, so both are sent. Their media columns must return to the
  // back end exactly as they were inserted, without the form in which the device stores them.
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'success' });
  expect(backEnd.tables.all('roof')).toMatchObject([
    { name: 'c', photos: names },
    { name: 'c', film: '[{"video":"c.mp4"}]' },
  ]);
});

it('brings first what has no files, and moves on with each file', async () => {
  const photos = [{ picture: await keep('roof'), thumb: await keep('small roof') }];
  await create('roof', { name: 'seen', photos });
  await synchronize([table('roof')]);
  backEnd.tables.insert('roof', { name: 'new' });
  await openDatabase('other');
  // Slows down the media files alone, which leaves time to look at the database while the document
  // with the picture is still waiting.
  await backEnd.play({ path: '/back-end/test/media-files', delay: 1500 });
  // Is not awaited yet, because the next step has to watch the run from outside. The list it waits
  // for has exactly one entry, so it matches only while "new" is stored and "seen" is not.
  const run = synchronize([table('roof', { downloadPicturesAndThumbs: true })]);
  await vi.waitFor(async () => expect(await read('roof')).toMatchObject([{ name: 'new' }]), 5000);
  expect(await run).toMatchObject({ result: 'success' });
  expect(await read('roof')).toHaveLength(2);
  // Events without a synchronisation state yield an empty list, which flatMap drops, so only
  // numbers remain.
  const progress = events.flatMap(({ data }) =>
    data && 'synchroState' in data ? data.synchroState.globalProgress : [],
  );
  // One value strictly between 60 and 70 is enough; 60 and 70 themselves do not count.
  expect(progress).toContainEqual(expect.toSatisfy((each) => each > 60 && each < 70));
});

it('lets a project name its columns as it likes', async () => {
  const photo = { picture: await keep('roof'), thumb: await keep('small roof') };
  // Two of the columns are filled from the start and a third, "changes", follows from the back
  // end, so values pass in both directions under names that the bookkeeping uses too.
  const document = { key: 'a', sent: 'b', picture: [photo], xxx_last_update: 1000 };
  await create('fetched', document);
  await synchronize([table('fetched')]);
  await openDatabase('other');
  await synchronize([table('fetched')]);
  backEnd.tables.update('fetched', 1, { changes: 'c' });
  await synchronize([table('fetched')]);
  const { errors } = TestBed.inject(SyncReportService).getDistantLogReport();
  // Joins the errors of all kinds into one list, so that a failure of whatever kind is noticed.
  expect(Object.values(errors).flat()).toEqual([]);
  const picture = [{ thumb: { type: 'thumb' } }];
  expect(await read('fetched')).toMatchObject([{ key: 'a', sent: 'b', changes: 'c', picture }]);
  const other = await platform.databases.open('other');
  // The document has come to this device twice, first as new and then with a change, but its one
  // picture is noted a single time.
  expect(await other.select('SELECT * FROM xxxThumbnails')).toHaveLength(1);
});

it('keeps the files that were taken here while the back end names them', async () => {
  const roof = { picture: await keep('roof'), thumb: await keep('small roof') };
  const film = [{ video: await keep('film') }];
  await create('roof', { name: 'a', photos: [roof], film, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  // Saves the names under which the back end knows the files, for use further down, before
  // anything there is changed.
  const [web] = backEnd.tables.all('roof');
  backEnd.tables.update('roof', 1, { name: 'b' });
  await synchronize([table('roof')]);
  expect(await readRoofs()).toMatchObject([
    { name: 'b', photos: [{ picture: 'roof', thumb: 'small roof' }] },
  ]);
  // Compares the stored file objects rather than their content: the film must still be the very
  // file that was kept here, not a fetched copy under another name.
  expect(await read('roof')).toMatchObject([{ film }]);

  // An earlier version of the application has not noted their names.
  await (await platform.databases.open('project')).run('DELETE FROM xxxThumbnails');
  await synchronize([table('roof')]);

  // Others put a picture before it, then remove it.
  const [sent] = JSON.parse(String(web['photos']));
  // Swaps the two names, so the entry differs from the sent one but points to files that the back
  // end has. Its thumbnail reads "roof" instead of "small roof", which tells the two entries
  // apart.
  const other = { thumb: sent.picture, picture: sent.thumb };
  // The picture from here moves from the first place to the second. It must keep both its files
  // there, so it has to be known by its names and not by its position.
  backEnd.tables.update('roof', 1, { photos: JSON.stringify([other, sent]) });
  await synchronize([table('roof')]);
  expect(await readRoofs()).toMatchObject([
    { photos: [{ thumb: 'roof' }, { picture: 'roof', thumb: 'small roof' }] },
  ]);
  // Now the back end names neither the picture nor the film from here, and the device has to let
  // go of both. An empty film may be stored as null or as an empty list.
  backEnd.tables.update('roof', 1, { photos: JSON.stringify([other]), film: null });
  await synchronize([table('roof')]);
  expect(await readRoofs()).toMatchObject([{ photos: [{ thumb: 'roof' }] }]);
  expect((await read('roof'))[0]['film'] ?? []).toEqual([]);
});

it('asks no more what a picture among many documents is called once its name is known to last', async () => {
  // Fills the back end with so many documents that the one with the picture is a single row among
  // 3001.
  for (let index = 0; index < 3000; index++) {
    backEnd.tables.insert('roof', { name: String(index) });
  }
  const photos = [{ picture: await keep('roof'), thumb: await keep('small roof') }];
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  const database = await platform.databases.open('project');
  const pulls: number[] = [];
  for (const name of ['a', 'b', 'c', 'd']) {
    // The condition matters from the second round on, when the 3000 others lie in the same table.
    // The document created here was the first, so its xxx_id is 1.
    await database.run('UPDATE roof SET name = ? WHERE xxx_id = 1', [name]);
    await synchronize([table('roof')]);
    const requests = await backEnd.takeRequests();
    pulls.push(requests.filter(({ url }) => url.endsWith('/documents')).length);
  }
  // Counts the requests for documents in each round. The first two rounds need two each; from the
  // third on one is enough, although the document was written to again before every round.
  expect(pulls).toEqual([2, 2, 1, 1]);
});

it('sends a document whose picture is gone', async () => {
  // The entry names a file that was never kept. The run must still succeed and the document reach
  // the back end, so one lost file does not hold back the rest of the data.
  await create('roof', {
    name: 'a',
    photos: [{ picture: { fileName: 'gone.png', origin: 'media' } }],
  });
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'success' });
  expect(backEnd.tables.all('roof')).toMatchObject([{ name: 'a' }]);
});

// In the first case the document itself contains the full address of the picture, and no
// credentials may go there. In the second the configuration names that server and the document
// only a file name, so the credentials are expected. Both lead to the same address, which leaves
// the origin of the server name as the difference.
it.each([
  { mediaBaseUrl: '', isSecret: false },
  { mediaBaseUrl: 'http://elsewhere/', isSecret: true },
])(
  'sends credentials to no server that only a document names',
  async ({ mediaBaseUrl, isSecret }) => {
    const fetched: [string, boolean][] = [];
    // Has to be saved before the stub takes its place, or the stub would call itself for the
    // requests it passes on.
    const original = globalThis.fetch;
    vi.stubGlobal('fetch', async (url: string, options: RequestInit) => {
      if (!String(url).includes('elsewhere')) {
        return original(url, options);
      }
      // Notes the address and whether an Authorization header came with it, then replies with some
      // content so that the fetch succeeds.
      fetched.push([url, new Headers(options.headers).has('Authorization')]);
      return new Response('picture');
    });
    const thumb = 'http://elsewhere/a.png';
    const documents = [{ api_id: 1, photos: [{ thumb: mediaBaseUrl ? 'a.png' : thumb }] }];
    await backEnd.play({ method: 'GET', text: JSON.stringify({ documents }) });
    await synchronize([table('roof')], { mediaBaseUrl });
    expect(fetched).toEqual([[thumb, isSecret]]);
  },
);

it('fetches a picture the next time that was on no good line', async () => {
  await create('roof', {
    photos: [{ picture: await keep('roof'), thumb: await keep('small roof') }],
  });
  await synchronize([table('roof')]);
  await openDatabase('other');
  // Breaks off the replies for media files only. The document itself arrives, and the run counts
  // as a success although the thumbnail did not come.
  await backEnd.play({ path: '/back-end/test/media-files', lostReply: 'half' });
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'success' });
  await backEnd.play();
  for (const press of ['first', 'second']) {
    await backEnd.takeRequests();
    await synchronize([table('roof')]);
    expect(await readRoofs()).toMatchObject([{ photos: [{ thumb: 'small roof' }] }]);
    // The first press asks for the documents and fetches the thumbnail, which makes two requests;
    // the second asks for the documents only. The name of the press is the message shown on
    // failure, as both share this line.
    expect(await backEnd.takeRequests(), press).toHaveLength(press === 'first' ? 2 : 1);
  }
});

it('sends what waited for a column though a picture was fetched meanwhile', async () => {
  const photos = [{ picture: await keep('roof'), thumb: await keep('small roof') }];
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await openDatabase('other');
  const original = globalThis.fetch;
  // Makes the back end look as if it had no "note" column, by renaming that key in the documents
  // it delivers. The pattern includes the quotes and the colon, so it does not touch a value that
  // merely contains the word. Reading a body uses it up, hence the new response.
  vi.stubGlobal('fetch', async (url: string, options: RequestInit) => {
    const reply = await original(url, options);
    return String(url).endsWith('/documents')
      ? new Response((await reply.text()).replaceAll('"note":', '"unknown":'))
      : reply;
  });
  await backEnd.play({ path: '/back-end/test/media-files', lostReply: 'half' });
  await synchronize([table('roof')]);
  // The note is written while two things are in its way: the column is unknown and the file
  // replies break off. The next run gets past neither.
  await (await platform.databases.open('other')).run(`UPDATE roof SET note = 'Key at 12'`);
  await synchronize([table('roof')]);
  // Only the files work again here. The picture is fetched and the document stored anew while the
  // note still waits, and this must not make the device forget that it has something to send.
  await backEnd.play();
  await synchronize([table('roof')]);
  expect(await readRoofs()).toMatchObject([{ photos: [{ thumb: 'small roof' }] }]);
  // The column comes without what was sent for it.
  backEnd.tables.update('roof', 1, { note: null });
  vi.stubGlobal('fetch', original);
  await synchronize([table('roof')]);
  expect(backEnd.tables.all('roof')).toMatchObject([{ note: 'Key at 12' }]);
});

it.each(['picture', 'thumb'])('takes no %s from others that it could not fetch', async (part) => {
  const photos = [
    { picture: await keep('roof'), thumb: await keep('small roof') },
    { picture: await keep('door'), thumb: await keep('small door') },
  ];
  const tables = [table('roof', { downloadPicturesAndThumbs: true })];
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  await synchronize(tables);
  const [{ photos: sent }] = backEnd.tables.all('roof');
  // Takes the file names from the back end, because the request that is to fail is addressed by
  // the name the file has there.
  const [, door] = JSON.parse(String(sent));
  await openDatabase('other');
  await backEnd.play({ path: `/back-end/test/media-files/${door[part]}`, status: 500 });
  await synchronize(tables);
  // The device now changes a document in which the second picture is incomplete. What it sends
  // must leave the names of both parts on the back end, otherwise everybody would lose the one
  // that could not be fetched.
  await (await platform.databases.open('other')).run(`UPDATE roof SET name = 'b'`);
  await synchronize(tables);
  expect(backEnd.tables.all('roof')).toMatchObject([{ name: 'b', photos: sent }]);
  await backEnd.play();
  await synchronize(tables);
  // Once the replies are good again, the failed part is fetched after all, and the change of the
  // name has not been undone by it.
  expect(await readRoofs()).toMatchObject([
    { name: 'b', photos: [{ picture: 'roof' }, { picture: 'door', thumb: 'small door' }] },
  ]);
});

it('sends a picture again whose request got lost, though nothing else has changed', async () => {
  await create('roof', { name: 'a', photos: [], xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  const photos = [{ picture: await keep('roof'), thumb: await keep('small roof') }];
  const database = await platform.databases.open('project');
  // Writes the column directly and leaves xxx_last_update at 1000, so the picture itself is the
  // only sign that there is something to send.
  await database.run('UPDATE roof SET photos = ?', [JSON.stringify(photos)]);
  await backEnd.play({ method: 'POST', lostRequest: true });
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'error' });
  await backEnd.play();
  await synchronize([table('roof')]);
  // A length of one excludes both outcomes to fear: the picture forgotten after the lost request,
  // or added twice.
  expect(JSON.parse(String(backEnd.tables.all('roof')[0]['photos']))).toHaveLength(1);
});

it('removes one of several pictures for everybody, on a device that has only thumbnails', async () => {
  const names = ['roof', 'door', 'wall'];
  const photos = await Promise.all(
    names.map(async (name) => ({ picture: await keep(name), thumb: await keep(`small ${name}`) })),
  );
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  const [roof, door, wall] = JSON.parse(String(backEnd.tables.all('roof')[0]['photos']));
  await openDatabase('other');
  await synchronize([table('roof')]);
  const other = await platform.databases.open('other');
  // Removes the entry at index 1, the door, and leaves roof and wall, of which this device has
  // fetched no full pictures.
  await other.run(`UPDATE roof SET photos = json_remove(photos, '$[1]')`);

  // Without the pictures that remain, the document waits.
  await backEnd.play({ path: '/back-end/test/media-files', status: 500 });
  // The run succeeds although the removal cannot be sent yet: the back end still names all three
  // pictures.
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'success' });
  expect(backEnd.tables.all('roof')).toMatchObject([
    { photos: JSON.stringify([roof, door, wall]) },
  ]);
  await backEnd.play();
  await synchronize([table('roof')]);
  // The remaining entries keep the names they had before. The single request of the next run shows
  // that the removal is settled and is not sent over and over.
  expect(backEnd.tables.all('roof')).toMatchObject([{ photos: JSON.stringify([roof, wall]) }]);
  await backEnd.takeRequests();
  await synchronize([table('roof')]);
  expect(await backEnd.takeRequests()).toHaveLength(1);

  // A picture of the device itself, which goes again once it is there.
  const own = { picture: await keep('cat'), thumb: await keep('small cat') };
  // In SQLite '$[#]' is the place after the last entry, so this appends. The json() around the
  // parameter makes it an object; a bare text would be stored as a string within the list.
  await other.run(`UPDATE roof SET photos = json_insert(photos, '$[#]', json(?))`, [
    JSON.stringify(own),
  ]);
  await synchronize([table('roof')]);
  expect(JSON.parse(String(backEnd.tables.all('roof')[0]['photos']))).toHaveLength(3);
  // '$[#-1]' is the last entry, the cat appended above. Afterwards the back end must have exactly
  // the two earlier pictures again.
  await other.run(`UPDATE roof SET photos = json_remove(photos, '$[#-1]')`);
  await synchronize([table('roof')]);
  expect(backEnd.tables.all('roof')).toMatchObject([{ photos: JSON.stringify([roof, wall]) }]);

  // The first device had all three pictures of its own and must take over the removal too. The
  // expected list has two entries, so a door that stayed would not match.
  await openDatabase('project');
  await synchronize([table('roof')]);
  expect(await readRoofs()).toMatchObject([
    { photos: [{ thumb: 'small roof' }, { thumb: 'small wall' }] },
  ]);
});

it('removes a picture for everybody beside one whose thumbnail never came', async () => {
  const photos = [
    { picture: await keep('roof'), thumb: await keep('small roof') },
    { picture: await keep('door'), thumb: await keep('small door') },
  ];
  const tables = [table('roof', { downloadPicturesAndThumbs: true })];
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  await synchronize(tables);
  const [, door] = JSON.parse(String(backEnd.tables.all('roof')[0]['photos']));
  await openDatabase('other');
  // Only the thumbnail of the door fails, so the second device holds its picture alone, beside a
  // complete roof.
  await backEnd.play({ path: `/back-end/test/media-files/${door.thumb}`, status: 500 });
  await synchronize(tables);
  await backEnd.play();
  const other = await platform.databases.open('other');
  await other.run(`UPDATE roof SET photos = json_remove(photos, '$[0]')`);
  await synchronize(tables);
  // The roof was removed, but the door must keep both names, including that of the thumbnail which
  // this device never received.
  expect(backEnd.tables.all('roof')).toMatchObject([{ photos: JSON.stringify([door]) }]);
});

it.each(['project', 'other'])(
  'removes one of two equal pictures for everybody, from "%s"',
  async (device) => {
    // Both pictures have the same content and different file names, so content alone cannot tell
    // which of them was removed.
    const take = async () => ({ picture: await keep('roof'), thumb: await keep('small roof') });
    const photos = [await take(), await take()];
    await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
    await synchronize([table('roof')]);
    await openDatabase('other');
    await synchronize([table('roof')]);
    await openDatabase(device);
    const database = await platform.databases.open(device);
    await database.run(`UPDATE roof SET photos = json_remove(photos, '$[0]')`);
    // The device that removed the picture comes first, so that its change has reached the back end
    // before the others ask. It then appears a second time in the list, where nothing may come
    // back or vanish.
    for (const name of [device, 'project', 'other']) {
      await openDatabase(name);
      await synchronize([table('roof')]);
      expect((await readRoofs())[0]).toMatchObject({ photos: [{ thumb: 'small roof' }] });
    }
    expect(JSON.parse(String(backEnd.tables.all('roof')[0]['photos']))).toHaveLength(1);
  },
);

it('lets two people film, and one of them remove his film', async () => {
  const film = async (name: string) => JSON.stringify([{ video: await keep(name) }]);
  await create('roof', { name: 'a', film: await film('roof'), xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await openDatabase('other');
  await synchronize([table('roof')]);
  const other = await platform.databases.open('other');
  // Parses the text because only the single entry is inserted into the list that is already there.
  const [own] = JSON.parse(await film('door')) as object[];
  const add = `UPDATE roof SET film = json_insert(film, '$[#]', json(?))`;
  await other.run(add, [JSON.stringify(own)]);
  await synchronize([table('roof')]);
  const [roof, door] = JSON.parse(String(backEnd.tables.all('roof')[0]['film']));
  expect(door).toBeTruthy();

  // Index 1 is the film added on this device. Taking it away must leave the film of the other
  // person on the back end under its old name, and the next run must not bring the removed one
  // back.
  await other.run(`UPDATE roof SET film = json_remove(film, '$[1]')`);
  await synchronize([table('roof')]);
  expect(backEnd.tables.all('roof')).toMatchObject([{ film: JSON.stringify([roof]) }]);
  await synchronize([table('roof')]);
  expect(await read('roof')).toMatchObject([
    { film: [{ video: expect.stringMatching(roof.video) }] },
  ]);
});

it("does not take a colleague's film for its own when his version came a moment later", async () => {
  await create('roof', { name: 'a', film: [], xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await synchronize([table('roof')]);
  const project = await platform.databases.open('project');
  const own = JSON.stringify([{ video: await keep('roof') }]);
  await project.run(`UPDATE roof SET name = 'b', film = ?, xxx_last_update = 2000`, [own]);

  const [{ api_id }] = backEnd.tables.all('roof');
  // The two versions that the back end will deliver one after the other: the state before, and the
  // one a colleague has saved meanwhile with a film and a note.
  const before = { api_id, name: 'a', film: [], xxx_last_update: 1000 };
  const video = `${StaticConfig.globalConfigDecoded.apiBaseUrl}media-files/door.mp4`;
  const replaced = { ...before, note: 'of a colleague', film: [{ video }], xxx_last_update: 2000 };
  // Each reply is used once and they come in this order, so the first GET shows the old version
  // and the second the new one. This puts the change of the colleague in the middle of a single
  // run.
  await backEnd.play(
    ...[before, replaced].map((document) => ({
      method: 'GET',
      text: JSON.stringify({ documents: [document] }),
      times: 1,
    })),
  );
  await synchronize([table('roof')]);
  const film = JSON.stringify([{ video: 'door.mp4' }]);
  const { name, note, xxx_last_update } = replaced;
  // Brings the table in line with the last reply, where the film is stored by its bare name. From
  // here on the back end answers for itself.
  backEnd.tables.update('roof', Number(api_id), { name, note, film, xxx_last_update });
  await synchronize([table('roof')]);
  const [roof] = backEnd.tables.all('roof');
  // The name comes from the device and the note from the colleague, and both films are there. Had
  // the device held door.mp4 for the name of its own film, the list would have one entry instead
  // of two.
  expect(roof).toMatchObject({ name: 'b', note, film: expect.stringContaining('door.mp4') });
  expect(JSON.parse(String(roof['film']))).toHaveLength(2);
});

it('sends no pictures with a document in which only a text has changed, where those of others are missing', async () => {
  // Returns a text, which can be placed inside a list written by hand as well as handed to json()
  // in a statement.
  const take = async (name: string) =>
    JSON.stringify({ picture: await keep(name), thumb: await keep(`small ${name}`) });
  await create('roof', { name: 'a', photos: `[${await take('roof')}]`, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await openDatabase('other');
  await synchronize([table('roof')]);
  const other = await platform.databases.open('other');
  await other.run(`UPDATE roof SET photos = json_insert(photos, '$[#]', json(?))`, [
    await take('door'),
  ]);
  await synchronize([table('roof')]);
  const [{ photos }] = backEnd.tables.all('roof');
  expect(JSON.parse(String(photos))).toHaveLength(2);

  // Each has one of the two pictures, and some back ends take each file for the one at its place.
  for (const [name, title] of [
    ['project', 'b'],
    ['other', 'c'],
  ]) {
    await openDatabase(name);
    // Picks up the latest version before the name is changed, so the run observed below has
    // nothing but that text to send.
    await synchronize([table('roof')]);
    await (await platform.databases.open(name)).run('UPDATE roof SET name = ?', [title]);
    await backEnd.takeRequests();
    await synchronize([table('roof')]);
    const sent = (await backEnd.takeRequests()).filter(({ method }) => method === 'POST');
    expect(sent).toHaveLength(1);
    // The body has a part for each thing sent. None whose name contains "photos" may be among
    // them, and the column on the back end must still hold both pictures unchanged.
    expect(Object.keys(sent[0].body as object).filter((part) => part.includes('photos'))).toEqual(
      [],
    );
    expect(backEnd.tables.all('roof')).toMatchObject([{ name: title, photos }]);
  }
});

it('knows a picture again that left a second time, when others have added one since', async () => {
  const take = async (name: string) =>
    JSON.stringify({ picture: await keep(name), thumb: await keep(`small ${name}`) });
  // Adds a picture as somebody else would, directly in the table and by name only, without any
  // file behind it.
  const addOnBackEnd = (name: string) => {
    const photos = JSON.parse(String(backEnd.tables.all('roof')[0]['photos'])) as object[];
    const all = [...photos, { picture: `${name}.png`, thumb: `small-${name}.png` }];
    backEnd.tables.update('roof', 1, { photos: JSON.stringify(all) });
  };
  await create('roof', { name: 'a', photos: `[${await take('roof')}]`, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  // The picture as this device stores it, to be found again unchanged at the end.
  const [roof] = (await read('roof'))[0]['photos'] as object[];
  addOnBackEnd('door');
  await synchronize([table('roof')]);

  // Nobody hears what the pictures are called that have just left.
  vi.spyOn(TIMERS.beforeLostAnswers, Symbol.iterator).mockReturnValue([].values());
  const add = `UPDATE roof SET photos = json_insert(photos, '$[#]', json(?))`;
  await (await platform.databases.open('project')).run(add, [await take('cat')]);
  await synchronize([table('roof')]);
  addOnBackEnd('wall');
  await synchronize([table('roof')]);
  const [{ photos }] = await read('roof');
  // Roof, door, cat and wall make four. A cat not recognised after it was sent would appear twice
  // and make five.
  expect(photos).toHaveLength(4);
  expect(photos).toContainEqual(roof);
});

it('removes a picture for everybody that somebody else was about to send back', async () => {
  const photos = await Promise.all(
    ['roof', 'door'].map(async (name) => ({
      picture: await keep(name),
      thumb: await keep(`small ${name}`),
    })),
  );
  await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  const [roof, door] = JSON.parse(String(backEnd.tables.all('roof')[0]['photos']));
  await openDatabase('other');
  await synchronize([table('roof')]);
  const other = await platform.databases.open('other');
  await other.run(`UPDATE roof SET photos = json_remove(photos, '$[0]')`);
  await synchronize([table('roof')]);

  // Both parts use a file name that the back end already knows, in a combination that no earlier
  // entry had. It therefore counts as a new picture, not as the one removed.
  const added = { picture: roof.thumb, thumb: roof.thumb };
  // Puts the roof back, as a person would who had not yet heard of its removal. One run of the
  // device that removed it must take it out again and leave the new entry alone.
  backEnd.tables.update('roof', 1, { photos: JSON.stringify([roof, door, added]) });
  await synchronize([table('roof')]);
  expect(backEnd.tables.all('roof')).toMatchObject([{ photos: JSON.stringify([door, added]) }]);
});

it.each([true, false])(
  'keeps what two people do to the pictures of one document; with all pictures: %j',
  async (downloadPicturesAndThumbs) => {
    const tables = [table('roof', { downloadPicturesAndThumbs })];
    const take = async (name: string) =>
      JSON.stringify({ picture: await keep(name), thumb: await keep(`small ${name}`) });
    const photos = `[${[await take('roof'), await take('door')]}]`;
    await create('roof', { name: 'a', photos, xxx_last_update: 1000 });
    await synchronize(tables);
    await openDatabase('other');
    await synchronize(tables);

    // The same statement serves both devices, each adding a picture of its own before either has
    // heard of the other; the second also removes the first picture.
    const add = `UPDATE roof SET photos = json_insert(photos, '$[#]', json(?))`;
    await (await platform.databases.open('project')).run(add, [await take('cat')]);
    const other = await platform.databases.open('other');
    await other.run(add, [await take('dog')]);
    await other.run(`UPDATE roof SET photos = json_remove(photos, '$[0]')`);
    // Each device needs two turns: in the first round "project" cannot yet know what "other" is
    // about to send, so it learns of the dog and the removed roof in the second.
    for (const name of ['project', 'other', 'project', 'other']) {
      await openDatabase(name);
      await synchronize(tables);
    }
    const seen: unknown[] = [];
    for (const name of ['project', 'other']) {
      await openDatabase(name);
      const [{ photos }] = (await readRoofs()) as { photos: { thumb: string }[] }[];
      // Sorted, because the order of the pictures is not what is tested here and may differ
      // between the devices.
      seen.push(photos.map(({ thumb }) => thumb).sort());
      await backEnd.takeRequests();
      await synchronize(tables);
      expect(await backEnd.takeRequests()).toHaveLength(1);
    }
    // Of roof and door with cat and dog added and roof removed, three remain on both devices. The
    // single request per device before it shows that neither has anything left to send.
    expect(seen).toEqual([0, 1].map(() => ['small cat', 'small dog', 'small door']));
    expect(JSON.parse(String(backEnd.tables.all('roof')[0]['photos']))).toHaveLength(3);
  },
);

it('gives back a document that was only deleted here, with its own pictures', async () => {
  const take = async (name: string) => ({
    picture: await keep(name),
    thumb: await keep(`small ${name}`),
  });
  await create('roof', { name: 'a', photos: [await take('roof')], xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  await synchronize([table('roof')]);

  // Both sides change it, and what they made of it together does not arrive.
  backEnd.tables.update('roof', 1, { name: 'b' });
  const database = await platform.databases.open('project');
  const add = `UPDATE roof SET photos = json_insert(photos, '$[#]', json(?))`;
  await database.run(add, [JSON.stringify(await take('door'))]);
  // The lost request would have carried the new picture together with the name from the back end,
  // so the device is left with a state that nobody else has seen.
  await backEnd.play({ method: 'POST', lostRequest: true });
  await synchronize([table('roof')]);
  await backEnd.play();
  await database.run('UPDATE roof SET xxx_deleted = 1');
  await backEnd.takeRequests();
  await synchronize([table('roof')]);
  // After the deletion the document is back as the back end has it: named "b" and without the
  // door, which never arrived there. The roof still has its full picture, the file kept on this
  // device.
  expect(await readRoofs()).toEqual([
    { name: 'b', photos: [{ picture: 'roof', thumb: 'small roof' }] },
  ]);
  // One request is the one for the documents, so neither a file was fetched nor anything sent.
  expect(await backEnd.takeRequests()).toHaveLength(1);
});

it('keeps a picture whose request failed beside one that others have added since', async () => {
  await create('roof', { name: 'a', photos: [], xxx_last_update: 1000 });
  await synchronize([table('roof')]);
  const photo = { picture: await keep('cat'), thumb: await keep('small cat') };
  const database = await platform.databases.open('project');
  await database.run(`UPDATE roof SET name = 'b', photos = ?`, [JSON.stringify([photo])]);
  // Fails a single time, so the next run can send without the replies being reset first.
  await backEnd.play({ method: 'POST', times: 1, status: 500 });
  expect(await synchronize([table('roof')])).toMatchObject({ result: 'error' });

  const dog = { picture: 'dog.png', thumb: 'small-dog.png' };
  // Between the failure and the next attempt the same two columns change on the back end, which
  // leaves two versions of the list to be joined.
  backEnd.tables.update('roof', 1, { name: 'c', photos: JSON.stringify([dog]) });
  await synchronize([table('roof')]);
  const photos = JSON.parse(String(backEnd.tables.all('roof')[0]['photos'])) as object[];
  // The cat from here and the dog of the others are both there, and the entry of the dog is
  // unchanged although its files were never on this device.
  expect(photos).toHaveLength(2);
  expect(photos).toContainEqual(dog);
});
