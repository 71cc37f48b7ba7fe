/*
 * Runs the making and opening of projects on a real disk, in a temporary folder that each test
 * gets fresh and that is removed afterwards. Results are checked twice: by what the functions
 * return, and by what ProjectFiles or a plain read finds in the folder. The last test adds a
 * SQLite file in the same place, to show that a code can be taken there without having a folder.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ProjectFiles } from './configuration/project-files.ts';
import { createConfigurationServices } from './configuration/services.ts';
import { openDatabase } from './database.ts';
import { beginProject, openProject } from './new-project.ts';

let folder: string;
beforeEach(async () => (folder = await mkdtemp(join(tmpdir(), 'projects-'))));
afterEach(() => rm(folder, { recursive: true }));

it('begins a project that can be served, and leaves it alone from then on', async () => {
  expect(await beginProject(folder, 'garden01')).toBe(true);
  const project = await new ProjectFiles(folder).read('garden01');
  expect(project?.tags['PROD'].globalValues?.[0].value).toBe('{server}/back-end/garden01/');

  // The empty object stands for work done since. Were the template copied again, these two
  // characters would be overwritten.
  const file = join(folder, 'garden01/translations.json');
  await writeFile(file, '{}');
  expect(await beginProject(folder, 'garden01')).toBe(false);
  expect(await readFile(file, 'utf8')).toBe('{}');
});

it.each(['../elsewhere', 'Garden', 'my-garden', ''])('refuses the name "%s"', async (name) => {
  await expect(beginProject(folder, name)).rejects.toThrow('small letters and digits');
});

it('begins no second project of a code that a designer has taken', async () => {
  const dataFile = join(folder, 'peers.sqlite');
  const database = openDatabase(dataFile);
  const { projects } = createConfigurationServices(database, folder);
  await projects.create({ code: 'lending01', name: '', description: '', codeVersionId: '' });
  // openProject opens the same file by itself, so this connection ends first.
  database.close();
  expect(await openProject(dataFile, folder, 'lending01')).toContain('made in the designer');
  expect(await openProject(dataFile, folder, 'garden01')).toContain('Begun from the template');
  expect(await openProject(dataFile, folder, 'garden01')).toContain('Opened');
  // lending01 gets no folder: a project of the designer is only reported, never begun from the
  // template.
  expect(await new ProjectFiles(folder).codes()).toEqual(['garden01']);
});
