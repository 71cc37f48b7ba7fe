/*
 * Checks the review of project files from outside: each test edits a temporary copy of the
 * projects, starts a server on it and reads the faults in the answer a player gets. `replace`
 * makes an edit and answers its file and line, from which the expected messages are built. The
 * tests cover untouched projects, many faults at once, single faults, and oddities that must not
 * be reported.
 */
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { beginProject } from '../new-project.ts';
import { createPeers } from '../server.ts';

let projectsFolder: string;
// Every test gets its own folder, so edits don't reach the real projects or other tests.
// "garden01" is made by `beginProject`, which puts a newly begun project under review as well.
beforeEach(async () => {
  projectsFolder = await mkdtemp(join(tmpdir(), 'projects-'));
  await cp(join(import.meta.dirname, '../projects'), projectsFolder, { recursive: true });
  await beginProject(projectsFolder, 'garden01');
});
afterEach(() => rm(projectsFolder, { recursive: true }));

/** What a player hears that opens the project. */
async function findFaults(code: string): Promise<string[] | undefined> {
  // The review has to be switched on, and the database is kept in memory. The server is closed
  // before the status is checked, so that a failing check doesn't leave it open.
  const peers = await createPeers({ dataFile: ':memory:', projectsFolder, reviewsFiles: true });
  const answer = await peers.inject(`/config/${code}/get-config-info-prod/PROD`);
  await peers.close();
  expect(answer.statusCode).toBe(200);
  return answer.json<{ faults?: string[] }>().faults;
}

/** Answers the place of what is replaced. */
async function replace(file: string, text: string, other: string): Promise<string> {
  const path = join(projectsFolder, 'garden01', file);
  // Only the first occurrence is replaced: the later pieces are joined with the original text
  // again. For "a-b-c" with "-" replaced by "+", that gives "a+b-c".
  const [before, ...rest] = (await readFile(path, 'utf8')).split(text);
  // A text that isn't in the file fails the test here; otherwise the edit would silently do
  // nothing.
  expect(rest).not.toHaveLength(0);
  await writeFile(path, [before + other + rest[0], ...rest.slice(1)].join(text));
  return `garden01/${file}, line ${before.split('\n').length}`;
}

it.each(['garden01', 'maintenance01', 'orders01'])('finds nothing wrong in %s', async (code) => {
  expect(await findFaults(code)).toBeUndefined();
});

it('tells each fault with its file and line, in the terminal and to players', async () => {
  const terminal = vi.spyOn(console, 'warn').mockReturnValue();
  const key = '"20270101-080000": {';
  // Replacing the key by itself changes nothing and only yields its line, which is where a fault
  // of the migration is reported, rather than at its wrong `type`.
  const migration = await replace('global-config.json', key, key);
  await replace('global-config.json', '"createTable"', '"createTables"');
  const type = await replace('global-config.json', 'VARCHAR(255)', 'VARCHAR(25)');
  const style = await replace('css.json', '"title": {', '"hint2": {}, "title": {');
  const kind = await replace('pages/home.json', '"Label"', '"Labl"');
  const flow = await replace('global-config.json', '"routes": ["home"]', '"routes": ["hme"]');
  const table = await replace('pages/home.json', '"database": "note"', '"database": "notes"');
  const route = await replace('pages/home.json', '"route": "note"', '"route": "notes"');
  const property = await replace('pages/home.json', '"evalText"', '"evaltext"');
  // Both pages get the same id. The fault is told at the second place, in `note.json`, and names
  // the first.
  const id = await replace('pages/home.json', 'Button-synchronise', 'Button-twin');
  const twin = await replace('pages/note.json', 'Button-back', 'Button-twin');
  const faults = await findFaults('garden01');
  // The order is that in which `writtenFiles` lists the files, not that of the edits above: the
  // global configuration, the style classes, then the pages.
  expect(faults).toEqual([
    `${migration}: no device can make this migration: migration type createTables not allowed`,
    `${type}: there is no column type "VARCHAR(25)"`,
    `${flow}: there is no page "hme"`,
    `${style}: the style class "hint2" has no properties`,
    `${kind}: there is no kind "Labl"`,
    `${table}: there is no table "notes"`,
    `${route}: there is no page "notes"`,
    `${property}: Label has no property "evaltext"`,
    `${twin}: the id "Button-twin" stands in ${id}, too`,
  ]);
  // All faults go to the terminal in one call, after an empty line.
  expect(terminal).toHaveBeenCalledWith(`\n${faults?.join('\n')}`);
});

const sort = (key: string, order: string) =>
  `{ "class": "Sort", "object": { "key": "${key}", "order": "${order}" } }`;

// Each row makes one edit that leaves the file readable as JSON, and expects exactly one fault, on
// the line of the edit. In "back big", for instance, only the unknown class "big" is told.
it.each([
  {
    file: 'global-config.json',
    text: '"launchPage": "home"',
    other: '"launchPage": "start"',
    fault: 'there is no page "start"',
  },
  {
    file: 'assets.json',
    text: '[]',
    other: '[{ "name": "logo", "assetName": "logo.png" }]',
    fault: 'there is no file "logo.png"',
  },
  {
    file: 'pages/note.json',
    text: '"style": "back"',
    other: '"style": "back big"',
    fault: 'there is no style class "big"',
  },
  {
    file: 'pages/note.json',
    text: '"storeDB"',
    other: '"storeDb"',
    fault: 'SubmitForm has no type "storeDb", but "storeDB", "storeLocal"',
  },
  {
    file: 'pages/home.json',
    text: '"database": "note"',
    other: `"database": "note", "sort": [${sort('titel', 'asc')}]`,
    fault: 'the table "note" has no column "titel"',
  },
  {
    file: 'pages/home.json',
    text: 'pageData.document.title',
    other: 'pageData.document.title)',
    fault: "this is no JavaScript: Unexpected token ')'",
  },
  {
    file: 'pages/home.json',
    text: '"dataType": "ReloadList"',
    other: '"dataType": "ReloadList", "listId": "notes"',
    fault: 'there is no piece with the id "notes"',
  },
  {
    file: 'pages/home.json',
    text: '"actionId": "Synchronization-notes"',
    other: '"actionId": "Synchronization"',
    fault: 'there is no piece with the id "Synchronization"',
  },
])('tells what has no effect: $fault', async ({ file, text, other, fault }) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const place = await replace(file, text, other);
  expect(await findFaults('garden01')).toEqual([`${place}: ${fault}`]);
});

it('tells of documents without a table', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // The table `note` exists, so only `notes` is a fault, even though both lists are empty.
  await writeFile(join(projectsFolder, 'garden01/documents.json'), '{ "note": [], "notes": [] }');
  expect(await findFaults('garden01')).toEqual([
    'garden01/documents.json, line 1: there is no table "notes"',
  ]);
});

it('says nothing of what is only odd', async () => {
  // A page may be called like another file.
  const pages = join(projectsFolder, 'garden01/pages');
  const page = await readFile(join(pages, 'note.json'), 'utf8');
  // `$&` repeats what was matched, so `"id": "x` becomes `"id": "other-x`. Without new ids, the
  // copied page would be reported for ids that stand in `note.json`, too.
  await writeFile(join(pages, 'documents.json'), page.replace(/"id": "/g, '$&other-'));
  await replace('project.json', '"pages": [', '"pages": ["documents", ');
  // The file now starts with a byte order mark, which `JSON.parse` would refuse had `ProjectFiles`
  // not removed it.
  await replace('global-config.json', '{', '\uFEFF{');
  // This makes `wide` a class of the global style sheet; the `labelStyle` set further down names
  // it.
  await replace('global.css', ':root {', '.wide { width: 100%; } :root {');
  const back = '"type": "HistoryPage"';
  await replace('pages/note.json', back, `${back}, "route": "gone"`);
  // Neither the case of `Title` and `ASC` nor the column `xxx_last_update` may count as a fault.
  // `join()` puts a comma between the two, as the JSON list needs.
  const sorts = [sort('Title', 'ASC'), sort('xxx_last_update', 'desc')].join();
  await replace('pages/home.json', '"database": "note"', `"database": "note", "sort": [${sorts}]`);
  await replace(
    'pages/note.json',
    '"class": "LabelAndTextQuestion"',
    '"class": "DatePickerQuestion"',
  );
  await replace('pages/note.json', '"required": true', '"maxDate": "none", "labelStyle": "wide"');
  expect(await findFaults('garden01')).toBeUndefined();
});
