// The bundle of a device in Node takes this one wherever it says `indexedDB`, so that each has files of its own.
import { IDBFactory } from 'fake-indexeddb';

export let indexedDB = new IDBFactory();

/** Forgets all files, as on a new device. */
export function eraseFiles(): void {
  indexedDB = new IDBFactory();
}
