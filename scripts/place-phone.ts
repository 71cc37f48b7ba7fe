// Puts a new build of the phone's application in the place of the last one. No file is missing there meanwhile: phones
// may ask for the site at any time.
import { mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { listFiles, writePhoneWorker } from './phone-worker.ts';

const built = join(import.meta.dirname, '../dist/new-phone');
const site = join(import.meta.dirname, '../dist/phone');

await writePhoneWorker(built);
const files = await listFiles(built);
/** These two name the others. */
const last = ['index.html', 'ngsw-worker.js'];
for (const file of [...files.filter((each) => !last.includes(each)), ...last]) {
  await mkdir(dirname(join(site, file)), { recursive: true });
  await rename(join(built, file), join(site, file));
}
const outdated = (await listFiles(site)).filter((file) => !files.includes(file));
await Promise.all(outdated.map((file) => rm(join(site, file))));
await rm(built, { recursive: true });
