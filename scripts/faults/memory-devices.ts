import { buildMemoryDevice } from './build-device.ts';
import { setDeviceGlobals } from './device-globals.ts';
import type { Device } from './device.ts';
import { loadPrograms } from './load-programs.ts';

export type MemoryDevice = Device & {
  /** Forgets all its data, as a new device. */
  erase(): Promise<void>;
};

/** Devices without a browser, each with a library of its own in this process. */
export async function loadMemoryDevices(count: number): Promise<MemoryDevice[]> {
  setDeviceGlobals(globalThis);
  const modules = await loadPrograms(await buildMemoryDevice(), count);
  return modules.map(({ MemoryDevice }) => new MemoryDevice());
}
