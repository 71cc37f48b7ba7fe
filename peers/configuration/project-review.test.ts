import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { beginProject } from '../new-project.ts';
import { createPeers } from '../server.ts';

let projectsFolder: string;
beforeEach(async () => {
  projectsFolder = await mkdtemp(join(tmpdir(), 'projects-'));
  await cp(join(import.meta.dirname, '../projects'), projectsFolder, { recursive: true });
  await beginProject(projectsFolder, 'garden01');
});
afterEach(() => rm(projectsFolder, { recursive: true }));

/** What a player hears that opens the project. */
async function findFaults(code: string): Promise<string[] | undefined> {
  const peers = await createPeers({ dataFile: ':memory:', projectsFolder, reviewsFiles: true });
  const answer = await peers.inject(`/config/${code}/get-config-info-prod/PROD`);
  await peers.close();
  return answer.json<{ faults?: string[] }>().faults;
}

/** Answers the place of what is replaced. */
async function replace(file: string, text: string, other: string): Promise<string> {
  const path = join(projectsFolder, 'garden01', file);
  const [before, ...rest] = (await readFile(path, 'utf8')).split(text);
  expect(rest).not.toHaveLength(0);
  await writeFile(path, [before + other + rest[0], ...rest.slice(1)].join(text));
  return `garden01/${file}, line ${before.split('\n').length}`;
}

it.each(['garden01', 'maintenance01', 'orders01'])('finds nothing wrong in %s', async (code) => {
  expect(await findFaults(code)).toBeUndefined();
});

it('tells each fault with its file and line, in the terminal and to players', async () => {
  const terminal = vi.spyOn(console, 'warn').mockReturnValue();
  const type = await replace('global-config.json', 'VARCHAR(255)', 'VARCHAR(25)');
  const style = await replace('css.json', '"title": {', '"hint2": {}, "title": {');
  const kind = await replace('pages/home.json', '"Label"', '"Labl"');
  const flow = await replace('global-config.json', '"routes": ["home"]', '"routes": ["hme"]');
  const table = await replace('pages/home.json', '"database": "note"', '"database": "notes"');
  const route = await replace('pages/home.json', '"route": "note"', '"route": "notes"');
  const property = await replace('pages/home.json', '"evalText"', '"evaltext"');
  const id = await replace('pages/home.json', 'Button-synchronise', 'Button-twin');
  const twin = await replace('pages/note.json', 'Button-back', 'Button-twin');
  const faults = await findFaults('garden01');
  expect(faults).toEqual([
    `${type}: there is no column type "VARCHAR(25)"`,
    `${flow}: there is no page "hme"`,
    `${style}: the style class "hint2" has no properties`,
    `${kind}: there is no kind "Labl"`,
    `${table}: there is no table "notes"`,
    `${route}: there is no page "notes"`,
    `${property}: Label has no property "evaltext"`,
    `${twin}: the id "Button-twin" stands in ${id}, too`,
  ]);
  expect(terminal).toHaveBeenCalledWith(`\n${faults?.join('\n')}`);
});
