import 'fake-indexeddb/auto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { root } from './build-device.ts';

/** Runs a program that is made for a page several times in this process, and answers what each exports. */
export async function loadPrograms(text: string, count: number) {
  // It has no types.
  const { JSDOM } = await import('jsdom' as string);
  const { window } = new JSDOM('', { url: 'http://localhost/' });
  const { document, location, localStorage } = window;
  Object.assign(globalThis, { window, document, location, localStorage, isSecureContext: true });

  // A file among those of the project finds its packages.
  const file = join(root, `.run/program-${process.pid}.mjs`);
  await mkdir(join(root, '.run'), { recursive: true });
  await writeFile(file, text);
  try {
    const programs = Array.from({ length: count }, (_, index) => import(`${file}?${index}`));
    return await Promise.all(programs);
  } finally {
    await rm(file);
  }
}
