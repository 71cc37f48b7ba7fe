import { openDB, type DBSchema, type IDBPDatabase } from 'idb';

interface DiskSchema extends DBSchema {
  settings: { key: string; value: string };
  secrets: { key: string; value: SealedText };
  files: { key: string; value: Blob };
  device: { key: string; value: CryptoKey | string };
}

/** An encrypted text, with the random start value it was encrypted with. */
export interface SealedText {
  start: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

/** What the application keeps in the object database of the browser. */
export type Disk = IDBPDatabase<DiskSchema>;

export function openDisk(): Promise<Disk> {
  return openDB<DiskSchema>('platform', 1, {
    upgrade(disk) {
      disk.createObjectStore('settings');
      disk.createObjectStore('secrets');
      disk.createObjectStore('files');
      disk.createObjectStore('device');
    },
  });
}
