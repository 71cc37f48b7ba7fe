import { createHash } from 'node:crypto';
import { readFile, readdir, writeFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { build } from 'rolldown';

const root = join(import.meta.dirname, '..');
/** What a start doesn't need, or asks for anew. */
const NOT_KEPT = /^(environment\.json|3rdpartylicenses\.txt|ngsw.*|.*\.map)$/;

/** Writes the worker with which a phone keeps the application that lies in the folder. */
export async function writePhoneWorker(folder: string): Promise<void> {
  const files = await hashFiles(folder);
  const version = hash(JSON.stringify(files));
  await build({
    input: join(root, 'src/app/kept-application/kept-application.worker.ts'),
    output: { file: join(folder, 'ngsw-worker.js'), format: 'iife', minify: true },
    transform: { define: { FILES: JSON.stringify(files), VERSION: JSON.stringify(version) } },
  });
  // Phones that still have the worker of older builds keep what they have until this one has taken over: they would
  // forget all without this file, and with another content begin an update of their own.
  await writeFile(join(folder, 'ngsw.json'), 'null');
}

async function hashFiles(folder: string): Promise<Record<string, string>> {
  const files = (await listFiles(folder)).filter((file) => !NOT_KEPT.test(file)).sort();
  const hashed = files.map(async (file) => {
    // Some servers lead away from the page's own name.
    const path = file === 'index.html' ? '/' : `/${file}`;
    return [path, hash(await readFile(join(folder, file)))];
  });
  return Object.fromEntries(await Promise.all(hashed));
}

function hash(content: string | Buffer): string {
  return createHash('sha256').update(content).digest('base64');
}

/** Answers their paths within the folder. */
export async function listFiles(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(folder, join(parentPath, name)));
}
