/*
 * Turns the code of a project into a folder, copied from the template beside this module.
 * openProject first asks whether the code is known but has no folder, and then only reports it. In
 * the other cases beginProject creates the folder or leaves the present one, and its boolean
 * decides the wording of the message.
 */
import { existsSync } from 'node:fs';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createConfigurationServices } from './configuration/services.ts';
import { openDatabase } from './database.ts';

const template = join(import.meta.dirname, 'template');

/** Makes the folder of a new project from the template. Leaves one that is there. */
export async function beginProject(projectsFolder: string, code: string): Promise<boolean> {
  // The code becomes the name of a folder, so this check stands before join: "../elsewhere",
  // "Garden" and "" all fail it.
  if (!/^[a-z][a-z0-9]*$/.test(code)) {
    throw new Error(
      `"${code}" can't be a project: take small letters and digits, such as garden01`,
    );
  }
  const folder = join(projectsFolder, code);
  if (existsSync(folder)) {
    return false;
  }
  await cp(template, folder, { recursive: true });
  const settings = join(folder, 'project.json');
  const text = await readFile(settings, 'utf8');
  // Each {project} is filled in, but only the first "My project", since replace with a string
  // stops after one match.
  await writeFile(settings, text.replaceAll('{project}', code).replace('My project', code));
  return true;
}

/** Says where the project is. One that nobody has made yet begins from the template. */
export async function openProject(
  dataFile: string,
  projectsFolder: string,
  code: string,
): Promise<string> {
  const database = openDatabase(dataFile);
  const { files, projects } = createConfigurationServices(database, projectsFolder);
  const isOfDesigner = (await projects.has(code)) && !(await files.codes()).includes(code);
  database.close();
  if (isOfDesigner) {
    return `Opened: ${code}, which was made in the designer`;
  }
  const isNew = await beginProject(projectsFolder, code);
  return `${isNew ? 'Begun from the template' : 'Opened'}: peers/projects/${code}/`;
}
