import { openDB } from 'idb';
import type { DBSchema, IDBPDatabase } from 'idb';
import { Subject } from 'rxjs';

interface DiskSchema extends DBSchema {
  settings: { key: string; value: string };
  secrets: { key: string; value: SealedText };
  files: { key: string; value: Blob };
  device: { key: string; value: CryptoKey | string | Blob };
}

/** An encrypted text, with the random start value it was encrypted with. */
export interface SealedText {
  start: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

/** What the application keeps in the object database of the browser. */
export type Disk = IDBPDatabase<DiskSchema>;

/** Emits when the browser closed the disk by itself, as it does when it deletes the data of the page. */
export const diskLosses = new Subject<void>();

/** Right after it has deleted something, the browser opens nothing for a moment. In milliseconds. */
const PATIENCE = 1000;

let tellEnd: () => void;

/** Answers when the browser opens the disk no more until the page is loaded anew. Safari does so after a while. */
export const diskEnd = new Promise<void>((resolve) => (tellEnd = resolve));

let disk: Promise<Disk> | null = null;

/** Answers the open disk, and opens it again when the browser closed it or an earlier attempt failed. */
export function openDisk(): Promise<Disk> {
  if (!disk) {
    disk = openDB<DiskSchema>('platform', 1, {
      upgrade(created) {
        created.createObjectStore('settings');
        created.createObjectStore('secrets');
        created.createObjectStore('files');
        created.createObjectStore('device');
      },
      terminated() {
        disk = null;
        diskLosses.next();
        void openAgain(Date.now() + PATIENCE);
      },
    });
    disk.catch(() => (disk = null));
  }
  return disk;
}

async function openAgain(deadline: number): Promise<void> {
  while (Date.now() < deadline) {
    if (await openDisk().catch(() => null)) {
      return;
    }
    await new Promise((resolve) => setTimeout(resolve, PATIENCE / 20));
  }
  tellEnd();
}

/** Writes all changes or none; a null removes the value of its key. */
export async function writeToDisk<Name extends 'settings' | 'secrets'>(
  name: Name,
  changes: Iterable<[string, DiskSchema[Name]['value'] | null]>,
): Promise<void> {
  const transaction = (await openDisk()).transaction(name, 'readwrite', { durability: 'strict' });
  const writes = [...changes].map(([key, value]) =>
    value === null ? transaction.store.delete(key) : transaction.store.put(value, key),
  );
  // From here on the browser finishes it, even when the page is left in this very moment.
  transaction.commit();
  await Promise.all([...writes, transaction.done]);
}
