/*
 * Submits forms with pictures through the SubmitForm action, against a project database and a file
 * store, and checks which entries and files remain. The helpers form one path: a temporary file is
 * written and wrapped as a capture, captures go into a form record with which the action runs, and
 * the rows and files are then read back. Captures are recognised by object identity, so a test
 * that passes the same capture object again acts as a form that is saved again. The database is
 * opened before each test.
 */
import { NEVER, firstValueFrom } from 'rxjs';
import type { Context, FormData } from '#lib/config-forms/definitions/context';
import { Context as RunContext } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { createTable, field } from '#lib/storage/database/testing/test-schema';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { InputMedia, StoredMedia } from '#lib/storage/files/media-value';
import { platform } from '#platform';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { FormSaves } from './form-saves';
import { makeOneDocument } from './one-document';
import { openDatabase, read, run, useDocuments } from './testing/test-documents';

/**
 * Covers the two places where pictures can stand: photos is a media field, whose entries are
 * merged with those of the row, while rows is plain JSON that may hold captures deep inside. The
 * integer api_id serves to get a write refused.
 */
const VISITS = createTable(
  '01',
  'visit',
  field('api_id', 'INTEGER'),
  field('photos', 'IMAGE'),
  field('rows', 'JSON'),
);

useDocuments(VISITS);
let files: FileManagerService;
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  files = StaticServiceAccessor.getService('fileManagerService');
  await openDatabase();
});

/** A picture that the user has just taken. */
async function take(name: string): Promise<InputMedia> {
  // The TMP_ mark lets a test see that no temporary file is left once a capture is stored.
  const path = `MEDIA_1234/TMP_${name}.png`;
  await platform.files.writeTemporary({ [path]: new Blob([name]) });
  // A capture carries its file under one of two keys, depending on the build, and saving takes
  // whichever is set.
  const file = Config.IS_WEB
    ? { fileWeb: new File([name], path) }
    : { fileMobile: FileManagerService.getMobileFileFromPath(path) };
  return { object: 'InputMedia', picture: { type: 'picture', ...file } };
}

/**
 * Each call gets its own FormSaves unless one is passed, so only calls that share one wait for
 * each other. The value is not cloned, which keeps the identity of the captures in it.
 */
function submit(
  value: Record<string, unknown>,
  formType: FormData['formType'] = 'new',
  baseDocument: DocumentRecord = {},
  saves = new FormSaves(),
): Promise<unknown> {
  const formData: FormData = { formType, baseDocument, formId: 'form', inProgressFormValue: value };
  saves.include(formData);
  const context: Context = Object.assign(new RunContext(), { formData });
  return run('SubmitForm', { type: 'storeDB', database: 'visit' }, context);
}

const readPhotos = async () => (await read('visit')).map(({ photos }) => photos as StoredMedia[]);

/** The files whose documents are not there yet. */
const readNewFiles = async () =>
  (await platform.databases.open('project')).select('SELECT fileName FROM xxxNewFiles') as Promise<
    { fileName: string }[]
  >;

/** Which of the pictures are still there. */
const exist = (photos: StoredMedia[]) =>
  Promise.all(photos.map(({ picture }) => picture && firstValueFrom(files.hasFile(picture))));

it('stores a capture once for each document, however often the form is saved', async () => {
  const photos = [await take('roof')];
  await submit({ photos });
  const [document] = await read('visit');
  const name = /^(MEDIA_1234_)?visit-photos_\d+\.png$/;
  expect(document['photos']).toEqual([
    { picture: { type: 'picture', origin: 'media', fileName: expect.stringMatching(name) } },
  ]);
  expect(platform.files.names().filter((file) => file.includes('TMP'))).toEqual([]);

  // The same capture goes into the same row, so the file stored before is found by table and id
  // and used again. The submission after it makes a new row, for which that file is copied under
  // another name.
  await submit({ photos }, 'edit', structuredClone(document));
  await submit({ photos });
  const [first, second] = await readPhotos();
  expect(first).toEqual(document['photos']);
  expect(second).not.toEqual(first);
  expect(await exist([...first, ...second])).toEqual([true, true]);
});

it('stores a capture once when a form saves by itself while its user saves it', async () => {
  const photos = [await take('roof')];
  const baseDocument = {};
  const saves = new FormSaves();
  makeOneDocument(baseDocument);
  for (const formType of ['new', 'edit'] as const) {
    // The table is empty in the first round, so the form's own record is used; the second round
    // edits the row that the first has made.
    const [document = baseDocument] = await read('visit');
    // Both calls share one FormSaves: the second begins after the first has ended and finds the
    // capture already stored.
    const both = [0, 1].map(() => submit({ photos }, formType, document, saves));
    expect(await Promise.all(both)).toMatchObject([
      [{ result: 'success' }],
      [{ result: 'success' }],
    ]);
    expect(await readPhotos()).toEqual([[expect.anything()]]);
    // Swaps the picture within the same array, so the edit has to add door and drop roof, and the
    // row still ends with one entry.
    photos.splice(0, 1, await take('door'));
  }
});

it('removes files only when the document is written', async () => {
  await submit({ photos: [await take('roof'), await take('door')] });
  const [baseDocument] = await read('visit');
  const [roof, door] = baseDocument['photos'] as StoredMedia[];
  const cellar = await take('cellar');
  const photos = [door, cellar];

  // An array does not fit the integer column, so the write fails after cellar was saved. The file
  // of roof must survive, because files are deleted only after a successful write.
  expect(await submit({ photos, api_id: ['refused'] }, 'edit', baseDocument)).toMatchObject([
    { result: 'error' },
  ]);
  expect(await exist([roof, door])).toEqual([true, true]);

  // Undoing the failed attempt made the form forget what cellar was stored as, so the same capture
  // can be saved afresh here.
  expect(await submit({ photos }, 'edit', baseDocument)).toMatchObject([{ result: 'success' }]);
  const [[kept, added]] = await readPhotos();
  expect(kept).toEqual(door);
  expect(await exist([roof, door, added])).toEqual([false, true, true]);
});

it('leaves no files of a document that the application did not live to write', async () => {
  // The time origin tells one run of the page from the next: at 1 the notes of new files stay, and
  // the change to 2 below makes them count as left over.
  const page = vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(1);
  const photos = [await take('roof')];
  await submit({ photos });
  const database = StaticServiceAccessor.getService('databaseSQLService');
  // The write never ends, so the submission neither finishes nor is undone, and its file stays
  // noted as new. That is the state in which a closed application leaves things.
  vi.spyOn(database, 'createDocument').mockReturnValue(NEVER);
  // Not awaited, since this promise never settles.
  void submit({ photos: [await take('door')] });
  const countFiles = async () => (await readNewFiles()).length;
  await vi.waitFor(async () => expect(await countFiles()).toBe(1));
  const [stray] = await readNewFiles();
  const exists = () => exist([{ picture: { ...stray, origin: 'media' } }]);
  await vi.waitFor(async () => expect(await exists()).toEqual([true]));
  // One that is told too late to be there.
  const [[{ picture }]] = await readPhotos();
  // The file of roof belongs to a written row and is noted all the same, so the clean-up has to
  // drop the note and keep the file.
  await firstValueFrom(database.noteNewFile('visit', picture?.fileName ?? ''));

  await openDatabase();
  // Opening again within the same run removes nothing: the notes are door and roof.
  expect(await countFiles()).toBe(2);
  page.mockReturnValue(2);
  await openDatabase();
  await vi.waitFor(async () => expect(await countFiles()).toBe(0));
  expect(await exists()).toEqual([false]);
  expect(await exist((await readPhotos())[0])).toEqual([true]);
});

it('gives a duplicate files of its own', async () => {
  await submit({ photos: [await take('roof'), await take('door')] });
  const [original] = await read('visit');
  const [roof] = original['photos'] as StoredMedia[];
  // Only roof is kept in the duplicate, so one copy is made: two original files and one copy give
  // the three that must exist.
  await submit({ photos: [roof] }, 'duplicate', structuredClone(original));
  const [photos, copies] = await readPhotos();
  expect(photos).toEqual(original['photos']);
  expect(copies).toHaveLength(1);
  expect(copies[0]).not.toEqual(roof);
  expect(await exist([...photos, ...copies])).toEqual([true, true, true]);
});

it('stores what was taken in the row of a list', async () => {
  await submit({ rows: [{ room: 'cellar', photos: [await take('pipe')] }, { room: 'attic' }] });
  const [{ rows }] = await read('visit');
  const [{ photos }] = rows as { photos: StoredMedia[] }[];
  expect(rows).toMatchObject([{ room: 'cellar' }, { room: 'attic' }]);
  expect(await exist(photos)).toEqual([true]);
});

it('keeps what a synchronisation has added while the form was open, and refuses strangers', async () => {
  await submit({ photos: [await take('roof')] });
  const [opened] = await read('visit');
  const [roof] = opened['photos'] as StoredMedia[];
  const door = { picture: { type: 'picture', fileName: 'door.png', origin: 'media' } };
  const database = await platform.databases.open('project');
  // Writes to the row directly, as a synchronisation would, while the opened record still knows
  // only roof.
  await database.run('UPDATE visit SET photos = ?, xxx_last_update = 5', [
    JSON.stringify([roof, door]),
  ]);
  await submit({ photos: [roof, await take('cellar')] }, 'edit', opened);
  // Entries of the form come first and those added meanwhile are appended, hence roof, cellar,
  // door.
  expect(await readPhotos()).toEqual([[roof, expect.anything(), door]]);

  // This file stands neither in the opened record nor in the row, so merging throws and the whole
  // run rejects instead of giving an error result.
  const stranger = { picture: { type: 'picture', fileName: 'none.png', origin: 'media' } };
  await expect(submit({ photos: [stranger] }, 'edit', opened)).rejects.toThrow(
    'media do not exist in document - should not append',
  );
});

it('keeps what others have taken, also where only its name has come', async () => {
  await submit({ photos: [await take('roof')] });
  const [document] = await read('visit');
  const [roof] = document['photos'] as StoredMedia[];
  // Here the parts are bare names instead of file objects, as for media that are not on this
  // device.
  const names = [{ picture: 'a.png', thumb: 'b.png' }, { video: 'c.mp4' }];
  const database = await platform.databases.open('project');
  const store = (photos: unknown[]) =>
    database.run('UPDATE visit SET photos = ?', [JSON.stringify(photos)]);
  await store([names[0], roof, names[1]]);
  const [opened] = await read('visit');
  const value = opened['photos'] as StoredMedia[];
  const captures = [await take('door'), await take('cellar')];
  await submit({ photos: [...value, captures[0]] }, 'edit', opened);
  const [[...photos]] = await readPhotos();
  expect(photos).toEqual([names[0], roof, names[1], expect.anything()]);

  // A synchronisation fetches one, and brings another, while the form stays open and saves again and again.
  const file = { thumb: { type: 'thumb', fileName: 'b.png', origin: 'media' } };
  const later = { picture: 'd.png' };
  // The row now holds five entries: the first name has become a file, and one more name stands at
  // the end.
  await store([file, ...photos.slice(1), later]);
  for (const added of [captures, [...captures, await take('attic')]]) {
    await submit({ photos: [...value, ...added] }, 'edit', opened);
    const stored = (await readPhotos())[0];
    // The old name of the first entry is gone from the row and has no file, so it is dropped.
    // File, roof, the video and the later name make 4, plus 2 captures and then 3: 6 and 7.
    expect(stored).toHaveLength(4 + added.length);
    expect(stored).toEqual(expect.arrayContaining([file, roof, names[1], later]));
  }
  await submit({ photos: [value[0], value[2]] }, 'edit', opened);
  // Roof and the captures were removed in the form and go. The form never showed file and later,
  // so leaving them out does not count as removing them.
  expect((await readPhotos())[0]).toEqual([names[1], file, later]);
});

it('leaves out captures that came back without their files', async () => {
  const photos = [await take('roof'), await take('door')];
  // A round trip through JSON loses the content of a web file; removing the temporary file below
  // makes the capture lost on a device too.
  const [lost] = JSON.parse(JSON.stringify(photos)) as InputMedia[];
  await platform.files.remove('MEDIA_1234/TMP_roof.png');
  await submit({ photos: [lost, photos[1]] });
  expect((await readPhotos())[0]).toHaveLength(1);
});

it('keeps the files of what a value of the store holds', async () => {
  const photos = [await take('roof')];
  const formData = { formType: 'new', formId: 'form', inProgressFormValue: { photos } } as never;
  const context: Context = Object.assign(new RunContext(), { formData });
  const fields = [
    StaticDecoder.createClass('StorageField', {
      fiedlInStore: 'latest',
      fieldInForm: 'photos',
      saveInStorage: true,
    }),
  ];
  const submitIntoStore = async () => {
    await run('SubmitForm', { type: 'storeLocal', fields }, context);
    return JSON.parse(platform.settings.get('1234_latest') ?? '') as StoredMedia[];
  };
  // The same capture is submitted twice into the key-value store, and the second value must equal
  // the first, file names included.
  const stored = await submitIntoStore();
  expect(await exist(stored)).toEqual([true]);
  expect(await submitIntoStore()).toEqual(stored);
});

it('goes on with the pictures of a duplicate, whose form still shows those of the original', async () => {
  await submit({ photos: [await take('roof')] });
  const [original] = await read('visit');
  const photos = structuredClone(original['photos']) as StoredMedia[];
  const baseDocument = structuredClone(original);
  makeOneDocument(baseDocument);
  const saves = new FormSaves();
  // Three saves of one duplicate: the form keeps sending the original's entries, which are
  // exchanged for the copies made in the first round. The last round adds a capture.
  for (const value of [photos, photos, [...photos, await take('door')]]) {
    expect(await submit({ photos: value }, 'duplicate', baseDocument, saves)).toMatchObject([
      { result: 'success' },
    ]);
  }
  const [first, second, ...others] = await readPhotos();
  // Two rows and no third: the original is unchanged, and the duplicate holds its copy of roof and
  // door.
  expect([first, second.length, others]).toEqual([original['photos'], 2, []]);
  expect(second).not.toContainEqual(first[0]);
  expect(await exist([...first, ...second])).toEqual([true, true, true]);
});
