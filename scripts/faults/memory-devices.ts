import 'fake-indexeddb/auto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { buildDevice, root } from './build-device.ts';
import type { Device } from './device.ts';

export type MemoryDevice = Device & {
  /** Forgets all its data, as a new device. */
  erase(): Promise<void>;
};

/** Devices without a browser, each with a library of its own in this process. */
export async function loadMemoryDevices(count: number): Promise<MemoryDevice[]> {
  // It has no types.
  const { JSDOM } = await import('jsdom' as string);
  const { window } = new JSDOM('', { url: 'http://localhost/' });
  const { document, location, localStorage } = window;
  Object.assign(globalThis, { window, document, location, localStorage });

  // A file among those of the project finds its packages.
  const file = join(root, `.run/device-${process.pid}.mjs`);
  await mkdir(join(root, '.run'), { recursive: true });
  await writeFile(file, await buildDevice('memory'));
  try {
    const modules = Array.from({ length: count }, (_, index) => import(`${file}?${index}`));
    return (await Promise.all(modules)).map(({ MemoryDevice }) => new MemoryDevice());
  } finally {
    await rm(file);
  }
}
