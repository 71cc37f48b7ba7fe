import { existsSync } from 'node:fs';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const template = join(import.meta.dirname, 'template');
const styles = join(import.meta.dirname, 'projects/maintenance01');

/** Makes the folder of a new project from the template, with the styles of the sample. Leaves one that is there. */
export async function beginProject(projectsFolder: string, code: string): Promise<boolean> {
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
  for (const file of ['css.json', 'global.css']) {
    await cp(join(styles, file), join(folder, file));
  }
  const settings = join(folder, 'project.json');
  const text = await readFile(settings, 'utf8');
  await writeFile(settings, text.replaceAll('{project}', code).replace('My project', code));
  return true;
}
