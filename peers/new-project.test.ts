import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ProjectFiles } from './configuration/project-files.ts';
import { beginProject } from './new-project.ts';

let folder: string;
beforeEach(async () => (folder = await mkdtemp(join(tmpdir(), 'projects-'))));
afterEach(() => rm(folder, { recursive: true }));

it('begins a project that can be served, and leaves it alone from then on', async () => {
  expect(await beginProject(folder, 'garden01')).toBe(true);
  const project = await new ProjectFiles(folder).read('garden01');
  expect(project?.tags['PROD'].globalValues?.[0].value).toBe('{server}/back-end/garden01/');

  const file = join(folder, 'garden01/translations.json');
  await writeFile(file, '{}');
  expect(await beginProject(folder, 'garden01')).toBe(false);
  expect(await readFile(file, 'utf8')).toBe('{}');
});

it.each(['../elsewhere', 'Garden', 'my-garden', ''])('refuses the name "%s"', async (name) => {
  await expect(beginProject(folder, name)).rejects.toThrow('small letters and digits');
});
