/*
 * Tests the back end of a project over HTTP, from storing documents of devices to following
 * changes of its tables. Before each test a fresh temporary folder gets a project with one table,
 * and a server starts on it; the helpers share this folder, server, address and clock. Devices
 * send forms with everything they hold, a desk sends JSON with just its changes, and most tests
 * then pull the documents to see what is left. A test may close the server and start it again on
 * the same folder, which stands for a restart.
 */
import type { FastifyInstance } from 'fastify';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { cp, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type {
  Migration,
  MigrationField,
  MigrationType,
  StoredDatabaseManager,
  TableFieldType,
} from '#lib/documents/config-document';
import { ProjectFiles } from '../configuration/project-files.ts';
import { createPeers } from '../server.ts';
import { BackEnd } from './back-end.ts';
import type { BackEndOptions } from './back-end.ts';
import type { BackEndDocument } from './documents.ts';

/**
 * The start of the test clock in seconds, the unit of the times in the documents.
 */
const now = 1_800_000_000;
/**
 * Counted with 366 days, which makes 31,622,400 seconds.
 */
const YEAR = 366 * 24 * 60 * 60;
/**
 * Later tests take "work" and "hours" from here by their places 1 and 2, so a new field belongs at
 * the end.
 */
const visits: Migration = {
  id: '20270101-080000',
  type: 'createTable',
  tableName: 'visit',
  fields: [
    { name: 'api_id', type: 'INTEGER' },
    { name: 'work', type: 'VARCHAR(255)' },
    { name: 'hours', type: 'REAL' },
    { name: 'answers', type: 'JSON' },
    { name: 'photos', type: 'IMAGE' },
    {
      name: 'customer',
      type: 'RELATION',
      relation: { dbName: 'customer', objectFieldName: 'customerData' },
    },
  ],
};
let folder: string;
let server: FastifyInstance;
let backEnd: BackEnd;
let address: string;
/** How long the server has been running, in seconds. */
let elapsed: number;

// The folder of the project has to exist before its files are written, and the files before a
// server is asked about them.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'back-end-test-'));
  await mkdir(join(folder, 'projects/rounds'), { recursive: true });
  await describeProject({ migrations: { visits } });
  elapsed = 0;
  await start();
});

afterEach(async () => {
  await server.close();
  await rm(folder, { recursive: true });
});

/**
 * Replaces both files of the project. It may be called while the server runs: a test that adds
 * columns this way sees them at the next pull.
 */
async function describeProject(schema: StoredDatabaseManager, settings = {}): Promise<void> {
  const project = join(folder, 'projects/rounds');
  const global = { object: { databaseManager: { object: schema } } };
  await writeFile(join(project, 'project.json'), JSON.stringify(settings));
  await writeFile(join(project, 'global-config.json'), JSON.stringify(global));
}

/**
 * The default holds only for a call without an argument: start() numbers new rows from 1, which
 * lets tests name their keys, while start({}) leaves the first key to the back end.
 */
async function start({ firstKey }: BackEndOptions = { firstKey: 1 }): Promise<void> {
  const projectsFolder = join(folder, 'projects');
  // A new object on the same data folder, so after a restart it knows nothing but what was written
  // there.
  backEnd = new BackEnd(new ProjectFiles(projectsFolder), {
    folder: join(folder, 'data'),
    // Reads elapsed at each call, so a test can let time pass without a restart. The clock is
    // asked for milliseconds, hence the factor.
    now: () => (now + elapsed) * 1000,
    firstKey,
  });
  server = await createPeers({ dataFile: ':memory:', projectsFolder, backEnd });
  // Port 0 lets the system choose a free port, and listen gives back the address with it.
  address = `${await server.listen({ port: 0 })}/back-end/rounds`;
}

/** Sends a document as a device does: everything it holds, in parts. */
async function send(path: string, parts: Record<string, string | Blob>): Promise<unknown> {
  const body = new FormData();
  // A form carries text and files but no numbers, so the types of the columns decide what "1.5" or
  // "007" becomes.
  Object.entries(parts).forEach(([name, value]) => body.append(name, value));
  const answer = await fetch(`${address}/${path}`, { method: 'POST', body });
  expect(answer.status).toBe(200);
  return answer.json();
}

async function pull(query = ''): Promise<BackEndDocument[]> {
  const answer = await fetch(`${address}/visit/documents${query}`);
  const { currentTimestamp, documents } = await answer.json();
  // Each pull also checks that the answer carries the time of the test clock.
  expect(currentTimestamp).toBe(now + elapsed);
  return documents;
}

/**
 * Handed to the server without a network connection, and as JSON, in which a field that is left
 * out stays as it is.
 */
function change(method: string, path: string, payload: object) {
  return server.inject({ method: method as 'PUT', url: `/back-end/rounds/${path}`, payload });
}

it('keeps what a document says, and nothing that only its device understands', async () => {
  const sent = {
    xxx_id: '7',
    xxx_table: 'visit',
    xxx_last_update: '1700000380',
    xxx_deleted: '0',
    work: '007',
    hours: '1.5',
    answers: '{"a":[1]}',
    customer: '-1',
    customer_localDB: '3',
    path: 'photos/',
  };
  expect(await send('visit', sent)).toEqual({ api_id: 1 });
  // The number column turns "1.5" into 1.5, while "007" stays text. The device's own id, its table
  // name, its local key of the customer and the path are gone, and photos that were not sent are
  // an empty list.
  const stored = {
    api_id: 1,
    xxx_last_update: 1_700_000_380,
    xxx_deleted: 0,
    work: '007',
    hours: 1.5,
    answers: '{"a":[1]}',
    photos: [],
    customer: -1,
  };
  expect(await pull()).toEqual([stored]);

  // What a form leaves out was emptied on the device.
  await send('visit/1', { work: 'Lift', xxx_last_update: '1700000480' });
  // The form held work alone, so hours, answers and customer become null. The photos stay an empty
  // list.
  const emptied = { hours: null, answers: null, customer: null };
  const changed = { ...stored, ...emptied, work: 'Lift', xxx_last_update: 1_700_000_480 };
  expect(await pull()).toEqual([changed]);
  // JSON names what it changes, here from a desk, whose change has to reach the devices.
  await change('PUT', 'visit/1', { hours: 2 });
  // With the clock at now, a change from a desk is dated three seconds ahead.
  expect(await pull()).toEqual([{ ...changed, hours: 2, xxx_last_update: now + 3 }]);
  expect((await change('PUT', 'visit/none', {})).statusCode).toBe(404);
  // A device with an older configuration can't have emptied what it doesn't know.
  await send('visit/1', { xxx_fields: 'work,answers', xxx_last_update: String(now + 100) });
  expect(await pull()).toMatchObject([{ work: null, hours: 2 }]);
});

it('keeps the later of two changes, whichever arrives first', async () => {
  await send('visit', { work: 'first', xxx_last_update: '1700000000' });
  await send('visit/1', { work: 'later', xxx_last_update: '1700000200' });
  // Arrives last but is dated 100 seconds before the version that is stored, so it changes
  // nothing.
  await send('visit/1', { work: 'earlier', xxx_last_update: '1700000100' });
  expect(await pull()).toMatchObject([{ work: 'later', xxx_last_update: 1_700_000_200 }]);
});

// A device dates a change by its clock, but at least 31 seconds after the version before.
it.each([
  { when: 'in the same second', first: now - 100, device: now },
  { when: 'right after the same version', first: now, device: now + 31 },
])(
  'keeps a change from a desk that a device did not know when it made its own $when',
  async ({ first, device }) => {
    // In the first case the device's date, now, is older than a desk change dated now + 3. In the
    // second the device says now + 31, which would beat now + 3, so the date of a desk change has
    // to depend on the version before it as well as on the clock.
    await send('visit', { work: 'first', xxx_last_update: String(first) });
    await change('PUT', 'visit/1', { hours: 2 });
    await send('visit/1', { work: 'other', xxx_last_update: String(device) });
    expect(await pull()).toMatchObject([{ work: 'first', hours: 2 }]);
  },
);

it('tells devices which of their changes were replaced by somebody who could not know them', async () => {
  await send('visit', { work: 'first', xxx_last_update: '1700000000' });
  await send('visit/1', { work: 'one', xxx_last_update: '1700000100' });
  await send('visit/1', { work: 'one', xxx_last_update: '1700000100' });
  // The same change arriving twice has replaced nothing of anybody's.
  expect((await pull())[0]).not.toHaveProperty('xxx_crossed');
  await send('visit/1', { work: 'other', xxx_last_update: '1700000200' });
  await send('visit/1', { work: 'late', xxx_last_update: '1700000150' });
  // The change of 100 was replaced by the one of 200, and the one of 150 came too late to count.
  // The version with which the row was created is not named.
  const xxx_crossed = [1_700_000_100, 1_700_000_150];
  expect(await pull()).toMatchObject([{ work: 'other', xxx_crossed }]);
});

it('tells that of a change, too, that came in late and before a restart, for a year', async () => {
  await send('visit', { work: 'first', xxx_last_update: String(now - 9000) });
  await send('visit/1', { work: 'late', xxx_last_update: String(now - 5000) });
  // The next server has to find the late change on the disk, as nothing in memory outlives the
  // closing.
  await server.close();
  await start();
  await send('visit/1', { work: 'other', xxx_last_update: String(now - 1000) });
  expect(await pull()).toMatchObject([{ work: 'other', xxx_crossed: [now - 5000] }]);
  // The year runs from the arrival, not from the date of the change: that date lies 5000 seconds
  // further back, yet the entry is still there after exactly one year and goes a second later.
  elapsed = YEAR;
  expect((await pull())[0]).toHaveProperty('xxx_crossed');
  elapsed = YEAR + 1;
  expect((await pull())[0]).not.toHaveProperty('xxx_crossed');
});

it('tells two changes of one second apart, but not one that is sent twice', async () => {
  await send('visit', { work: 'first', xxx_last_update: '1700000000' });
  const other = { work: 'other', hours: '1.5', xxx_last_update: '1700000000' };
  await send('visit/1', other);
  const [document] = await pull();
  // Same second but other content: the newcomer wins and is moved on by one second, so that
  // devices can tell the two versions apart.
  expect(document).toMatchObject({ work: 'other', xxx_last_update: 1_700_000_001 });
  // The device repeats its change with the date it was given, and the document stays exactly as it
  // was.
  await send('visit/1', { ...other, xxx_last_update: '1700000001' });
  expect(await pull()).toEqual([document]);
});

it('knows a document again that is sent twice, also when others have changed it', async () => {
  const visit = { xxx_id: '1', work: 'Lift' };
  const photo = { photos_0_picture: new Blob(['roof']) };
  await send('visit', { ...visit, ...photo, xxx_last_update: '1700000000' });
  await change('PUT', 'visit/1', { work: 'Stairs' });
  // Same id on the device, same content and same date: the answer is the key of the first time,
  // and "Stairs" from the desk is not overwritten.
  const again = await send('visit', { ...visit, ...photo, xxx_last_update: '1700000000' });
  expect([again, await pull()]).toMatchObject([{ api_id: 1 }, [{ work: 'Stairs' }]]);
  // None of these is a repetition. One has another date and two carry no id of a device, so even
  // equal ones count as separate documents: one row and three more make four.
  for (const other of [
    { ...visit, ...photo, xxx_last_update: '1700000001' },
    { work: 'Lift' },
    { work: 'Lift' },
  ]) {
    await send('visit', other);
  }
  expect(await pull()).toHaveLength(4);
});

it('gives no key again after a backup was restored, and takes back what only a device still has', async () => {
  const [data, backup] = ['data', 'backup'].map((name) => join(folder, name));
  // The files are copied or removed between closing and starting, while no server writes to them.
  // The clock moves on by a minute, as the next start happens later.
  const restart = async (prepare: () => Promise<void>) => {
    await server.close();
    await prepare();
    elapsed += 60;
    await start({});
  };
  // Replaces the server of beforeEach, which numbers from 1, by one that chooses its first key
  // itself.
  await restart(async () => {});
  await send('visit', { work: 'Lift' });
  await restart(() => cp(data, backup, { recursive: true }));
  // This row is made after the backup, so the restored data know nothing of its key.
  const { api_id: key } = (await send('visit', { work: 'Stairs' })) as { api_id: number };
  await restart(async () => {
    // Removed first, so that no newer file remains among those of the backup.
    await rm(data, { recursive: true });
    await cp(backup, data, { recursive: true });
  });
  const { api_id: other } = (await send('visit', { work: 'Roof' })) as { api_id: number };
  // Counting on from the last restored row would give the same key to another document, and the
  // device that still holds the first one would then change the wrong row.
  expect(other).toBeGreaterThan(key);
  const changes = new FormData();
  // A device that names just some fields can't bring back a whole row, hence 404. The next request
  // carries the document without such a list and gets its old key back.
  changes.append('xxx_fields', 'hours');
  const answer = await fetch(`${address}/visit/${key}`, { method: 'POST', body: changes });
  expect(answer.status).toBe(404);
  expect(await send(`visit/${key}`, { work: 'Stairs', hours: '2' })).toEqual({ api_id: key });
  expect((await pull()).map(({ work }) => work)).toEqual(['Lift', 'Stairs', 'Roof']);
});

it('keeps pictures for which no file came', async () => {
  // The text goes through toBytes because a Blob writes text as UTF-8, where "\x89" would take two
  // bytes and no longer be the start of a PNG file.
  const png = (content: string) => new Blob(['\x89PNG', content].map(toBytes));
  // Declared as PNG but beginning like a JPEG. The answer below says image/jpeg, so the type comes
  // from the content.
  const jpeg = new Blob([toBytes('\xff\xd8\xffthumb')], { type: 'image/png' });
  // The names of the parts carry the place of the entry in the list, as in photos_1_picture.
  const picture = (place: number, content: string) => ({
    [`photos_${place}_picture`]: png(content),
    [`photos_${place}_thumb`]: jpeg,
  });
  const photos = async () => (await pull())[0]['photos'] as unknown as Record<string, string>[];
  const contents = async () =>
    Promise.all((await photos()).map(async (entry) => (await fetch(entry['picture'])).text()));

  await send('visit', { ...picture(0, 'roof'), ...picture(1, 'door') });
  const [{ picture: roof, thumb }] = await photos();
  expect((await fetch(roof)).headers.get('content-type')).toBe('image/png');
  expect((await fetch(thumb)).headers.get('content-type')).toBe('image/jpeg');
  expect(await contents()).toEqual([
    expect.stringContaining('roof'),
    expect.stringContaining('door'),
  ]);

  // A device may have only thumbnails left and then sends no files; that must not empty the list.
  await send('visit/1', { work: 'only thumbnails here' });
  expect(await contents()).toHaveLength(2);
  // The second of three entries, whose neighbours are thumbnails.
  await send('visit/1', picture(1, 'cellar'));
  // Sent twice, but "cellar" may appear just once, between "roof" and "door".
  await send('visit/1', picture(1, 'cellar'));
  const all = ['roof', 'cellar', 'door'].map((name) => expect.stringContaining(name));
  expect(await contents()).toEqual(all);
  // The device now has one entry, at place 0, with the content of the stored "door". That picture
  // is kept, and the two others go.
  await send('visit/1', picture(0, 'door'));
  expect(await contents()).toEqual([expect.stringContaining('door')]);
  // An empty list, said outright, does take away all pictures, unlike a form that doesn't mention
  // them.
  await send('visit/1', { photos: '[]' });
  expect(await photos()).toEqual([]);
});

/**
 * Makes one byte of each character. This holds for codes up to 255, as higher ones would be cut to
 * their last byte.
 */
function toBytes(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(text, (character) => character.charCodeAt(0));
}

it('gives a mirroring device everything when something is newer than its first row', async () => {
  await send('visit', { work: 'old', xxx_last_update: '1700000000' });
  await send('visit', { work: 'new', xxx_last_update: '1700000100' });
  // The time is that of the newest row the device has; the answer lists the newest row first.
  const mirror = (time: number) => pull(`?global_update=true&local_document_update=${time}`);
  const [first, ...others] = await mirror(0);
  expect([first['work'], others.length]).toEqual(['new', 1]);
  // Nothing is newer than 1700000100, so nothing comes. With 1700000099 one row is newer, and both
  // come, the old one included.
  expect(await mirror(Number(first['xxx_last_update']))).toEqual([]);
  expect(await mirror(1_700_000_099)).toHaveLength(2);
});

// Accents and case don't matter, so "ecole" finds "École". "2.5" is found in hours, but "1800"
// finds nothing although the rows are dated from 1800000000 on, so the dates are not searched. An
// empty filter lets everything pass, "2" matches 2.5 as a part, and an unknown column matches no
// row. The deleted row never appears, though its hours are 2.
it.each([
  { query: '', found: ['École', 'Boulangerie', 'Port'] },
  { query: 'search=ecole', found: ['École'] },
  { query: 'search=2.5', found: ['Port'] },
  { query: 'search=1800', found: [] },
  { query: 'work=O&hours=', found: ['École', 'Boulangerie', 'Port'] },
  { query: 'work=o&hours=2', found: ['Port'] },
  { query: 'nothing=2', found: [] },
])('answers the rows of a table for "$query"', async ({ query, found }) => {
  for (const [work, hours] of Object.entries({ École: 1, Boulangerie: 1, Port: 2.5, Gone: 2 })) {
    await change('POST', 'visit', { work, hours, xxx_deleted: work === 'Gone' });
  }
  const rows = (await (await fetch(`${address}/visit?${query}`)).json()) as BackEndDocument[];
  expect(rows.map(({ work }) => work)).toEqual(found);
});

/**
 * Two senders with different rights: the first may change the tables but not read documents, the
 * second the other way round.
 */
const drawing = `Basic ${Buffer.from('designer:Drawing-1').toString('base64')}`;
const working = `Basic ${Buffer.from('lea:Workshop-1').toString('base64')}`;

function updateSchema(migrations: Migration[], authorization = drawing) {
  return server.inject({
    method: 'POST',
    url: '/back/rounds/create-or-update',
    headers: { authorization },
    payload: { projectCode: 'rounds', database: 'rounds', migrations, tables: [] },
  });
}

it('follows migrations, whose rows and renamed columns stay, and a restart', async () => {
  await change('POST', 'visit', { work: 'Lift', hours: 2 });
  const migrations: Migration[] = [
    visits,
    {
      id: '20270102-080000',
      type: 'updateColumn',
      tableName: 'visit',
      fields: [{ name: 'duration', oldName: 'hours', type: 'VARCHAR(60)' }],
    },
    {
      id: '20270102-080100',
      type: 'addColumn',
      tableName: 'visit',
      fields: [{ name: 'hours', type: 'INTEGER' }],
    },
    {
      id: '20270102-080200',
      type: 'deleteColumn',
      tableName: 'visit',
      fields: [visits.fields![1]],
    },
    { id: '20270102-080300', type: 'addColumn', tableName: 'visit', fields: [visits.fields![1]] },
    { id: '20270102-080400', type: 'createTable', tableName: 'tool', fields: [] },
    { id: '20270102-080500', type: 'customSQL', customSql: 'DELETE FROM visit' },
  ];
  // A user of the application can't change the tables, so the list below starts from untouched
  // data.
  expect((await updateSchema(migrations, working)).statusCode).toBe(401);
  // The second round sends the same list again. Migrations that were applied must not run twice,
  // or the new hours would be renamed, too.
  for (let times = 0; times < 2; times++) {
    expect((await updateSchema(migrations)).statusCode).toBe(200);
    // The 2 moved along with its column, which now holds text, hence "2.0". The new hours starts
    // empty, and work is empty because it was deleted and made again. That the row is there at all
    // shows that the custom SQL was not run.
    expect(await pull()).toMatchObject([{ duration: '2.0', hours: null, work: null }]);
  }
  // The project's files still name just the first migration, so what was applied has to come from
  // the stored data.
  await server.close();
  await start();
  expect(await pull()).toMatchObject([{ api_id: 1, duration: '2.0' }]);
  expect((await change('POST', 'tool', {})).json()).toEqual({ api_id: 1 });
});

it('knows fields by their former names, too, as devices with an older configuration do', async () => {
  const renamed = (id: string, name: string, oldName: string, type: TableFieldType): Migration => ({
    id,
    type: 'updateColumn',
    tableName: 'visit',
    fields: [{ name, oldName, type }],
  });
  // The column goes from work through task to job. What is sent as work comes back under all three
  // names, so older devices still find theirs.
  await updateSchema([
    visits,
    renamed('20270102-080000', 'task', 'work', 'TEXT'),
    renamed('20270102-080100', 'job', 'task', 'TEXT'),
    renamed('20270102-080200', 'pictures', 'photos', 'IMAGE'),
  ]);
  await send('visit', { work: 'Lift', photos_0_picture: new Blob(['roof']) });
  const pictures = [{ picture: expect.any(String) }];
  const lift = { job: 'Lift', task: 'Lift', work: 'Lift', pictures, photos: pictures };
  expect(await pull()).toMatchObject([lift]);
  // So do the tables of browsers.
  expect(await (await fetch(`${address}/visit?work=lift`)).json()).toMatchObject([lift]);
  // The device lists task without sending a value, which empties job. It doesn't list the
  // pictures, and so they stay.
  await send('visit/1', { xxx_fields: 'task,hours', xxx_last_update: String(now + 100) });
  expect(await pull()).toMatchObject([{ job: null, pictures }]);
});

const addFloor: Migration = {
  id: '20270102-090000',
  type: 'addColumn',
  tableName: 'visit',
  fields: [
    { name: 'floor', type: 'VARCHAR(60)' },
    { name: 'doors', type: 'IMAGE' },
  ],
};

it('keeps what it is sent for columns that come later', async () => {
  const door = { doors_0_picture: new Blob(['door']), doors_0_thumb: new Blob(['small']) };
  await send('visit', { xxx_id: '1', work: 'Lift', floor: '3e', path: 'photos/', ...door });
  await send('visit', { xxx_id: '2', work: 'Stairs', floor: '1er' });
  const device = { xxx_fields: 'xxx_id,work,floor,doors' };
  // Lists work but sends no value for it, so work is emptied, while "4e" is kept for a column that
  // doesn't exist yet.
  await send('visit/1', { ...device, floor: '4e', xxx_last_update: String(now + 100) });
  await send('visit/2', { ...device, work: 'Stairs', xxx_last_update: String(now + 100) });
  // Until the project has the column, devices are not shown it.
  expect((await pull()).map((document) => 'floor' in document)).toEqual([false, false]);

  // Written while the server runs, so the next pull has to notice the new version by itself.
  await describeProject({ migrations: { visits, addFloor } });
  const doors = [{ picture: expect.any(String), thumb: expect.any(String) }];
  const [lift, stairs] = await pull();
  expect(lift).toMatchObject({ work: null, floor: '4e', doors });
  // It came back from a device that had not got the floor.
  expect(stairs).toMatchObject({ work: 'Stairs', floor: '1er', doors: [] });
  // Devices take no other version of a time that they know.
  expect(lift.xxx_last_update).toBeGreaterThan(now + 130);
  // A part that no migration ever made a column of is not given out.
  expect(lift).not.toHaveProperty('path');
});

/** Gives the project another version, as a push does. */
async function extend(...migrations: Migration[]): Promise<void> {
  // Migrations are stored by id, and the ids are also how the back end notes which ones it has
  // applied.
  const byId = Object.fromEntries(migrations.map((migration) => [migration.id, migration]));
  expect(await backEnd.extend('rounds', { migrations: byId })).toBe(true);
}

const changeColumn = (id: string, type: MigrationType, field: MigrationField): Migration => {
  return { id, type, tableName: 'visit', fields: [field] };
};
/**
 * Leaves out the first field, the key, which no test changes.
 */
const [, work, hours] = visits.fields as MigrationField[];
const renameWork = changeColumn('20270103-080000', 'updateColumn', {
  ...work,
  name: 'task',
  oldName: 'work',
});
const removeHours = changeColumn('20270103-080100', 'deleteColumn', hours);

it('gives each version of a project its columns, and takes one away only when it is told to', async () => {
  await send('visit', { work: 'Lift', hours: '2' });
  // The versions follow each other as if different branches were in use: one renames and deletes,
  // the others know nothing of that. After each, task, work and hours are still there, because a
  // deletion waits.
  for (const version of [[visits, renameWork, removeHours], [visits, addFloor], [visits]]) {
    await extend(...version);
    expect(await pull()).toMatchObject([{ task: 'Lift', work: 'Lift', hours: 2 }]);
  }
  // A designer asks for the same migrations outright, and now the waiting deletion is carried out.
  await updateSchema([visits, renameWork, removeHours]);
  const [visit] = await pull();
  expect(visit).toMatchObject({ task: 'Lift', work: 'Lift', floor: null });
  expect(visit).not.toHaveProperty('hours');
});

it('does not take away a column that was made again before anybody asked for it', async () => {
  const versions = [visits, removeHours, changeColumn('20270103-080200', 'addColumn', hours)];
  await extend(visits, removeHours);
  // The wanted table has hours again, so adaptTables counts the waiting deletion as done.
  // Otherwise the request of the designer below would carry it out and take the 3 with it.
  await extend(...versions);
  await send('visit', { hours: '3' });
  await updateSchema(versions);
  expect(await pull()).toMatchObject([{ hours: 3 }]);
});

it('takes what was changed from a device that knows a column under two names', async () => {
  await extend(visits, renameWork);
  await send('visit', { work: 'Lift', task: 'Lift', xxx_last_update: String(now) });
  // Lists both names each time; parts says for which of them a value comes along.
  const change = (time: number, parts: Record<string, string>) =>
    send('visit/1', { xxx_fields: 'work,task', xxx_last_update: String(now + time), ...parts });
  // Both names held "Lift", so the one that differs from it, work, is the change. In the next step
  // task differs from "Stairs" and wins.
  await change(100, { work: 'Stairs', task: 'Lift' });
  expect(await pull()).toMatchObject([{ task: 'Stairs' }]);
  await change(200, { work: 'Stairs', task: 'Roof' });
  expect(await pull()).toMatchObject([{ task: 'Roof' }]);
  // Work is listed without a value, but the text under the other name still counts. Only when both
  // are missing, as in the last step, is the column emptied.
  await change(300, { task: 'Roof' });
  expect(await pull()).toMatchObject([{ task: 'Roof' }]);
  await change(400, {});
  expect(await pull()).toMatchObject([{ task: null }]);
});

it('says which migration cannot be followed, and changes nothing', async () => {
  // No migration creates this table, so the list can't be replayed.
  const missing: Migration = { id: '20270103-080000', type: 'addColumn', tableName: 'car' };
  const answer = await updateSchema([visits, missing]);
  expect(answer.statusCode).toBe(400);
  expect(answer.json().message).toContain("table car doesn't exist");
  expect(await pull()).toEqual([]);
});

// The paths are asked in the order of the list below. The last, the rows of the open table,
// answers everybody, while the documents of the same table stay closed. A designer is known but
// not admitted and gets 403; a sender who is not known gets 401.
it.each([
  { who: 'nobody', authorization: '', statuses: [401, 401, 401, 200] },
  { who: 'a designer', authorization: drawing, statuses: [403, 403, 403, 200] },
  { who: 'a user', authorization: working, statuses: [200, 200, 200, 200] },
])('lets $who see what the project wants', async ({ authorization, statuses }) => {
  const tool: Migration = { id: '2', type: 'createTable', tableName: 'tool', fields: [] };
  await describeProject(
    { migrations: { visits, tool } },
    { backEnd: { needsUser: true, openTables: ['tool'] } },
  );
  const answers = await Promise.all(
    ['/', '/visit', '/tool/documents', '/tool'].map((path) =>
      server.inject({ url: `/back-end/rounds${path}`, headers: { authorization } }),
    ),
  );
  expect(answers.map(({ statusCode }) => statusCode)).toEqual(statuses);
});
