import { openDB } from 'idb';
import type { DBSchema, IDBPDatabase } from 'idb';
import { inOneGo } from '#platform';
import type { MediaPart } from './media-value';

/** A kept file: the file manager writes its content as `blob`, the media service as `media`. */
export interface MediaRecord {
  _id?: number;
  name: string;
  blob?: Blob;
  media?: Blob;
  type?: MediaPart;
}

interface MediaSchema extends DBSchema {
  main: { key: number; value: MediaRecord; indexes: { name: string } };
}

export type MediaDatabase = IDBPDatabase<MediaSchema>;

/** Opens the files that all projects of the browser share. */
export function openMediaDatabase(terminated?: () => void): Promise<MediaDatabase> {
  const database = openDB<MediaSchema>('TavloappMedias', 1, {
    upgrade(created) {
      const store = created.createObjectStore('main', { keyPath: '_id', autoIncrement: true });
      store.createIndex('name', 'name', { unique: true });
    },
    terminated,
  });
  database.catch((error) => console.error('db not loaded', error));
  return database;
}

/**
 * Opens the same files now. The answered function gives them, and opens them again when the browser
 * closed them or an earlier attempt failed.
 */
export function keepMediaDatabaseOpen(): () => Promise<MediaDatabase> {
  let database: Promise<MediaDatabase> | null = null;
  const forget = () => {
    database = null;
  };
  const open = () => {
    if (!database) {
      database = openMediaDatabase(forget);
      database.catch(forget);
    }
    return database;
  };
  void open();
  return open;
}

const addAll = inOneGo(
  async (additions: { database: MediaDatabase; record: MediaRecord }[]): Promise<number[]> => {
    const [{ database }] = additions;
    const { store, done } = database.transaction('main', 'readwrite', { durability: 'strict' });
    const keys = Promise.all(additions.map(({ record }) => store.add(record)));
    await Promise.all([keys, done]);
    return keys;
  },
);

/** Answers the key of the record once it is on the disk. */
export function addRecord(database: MediaDatabase, record: MediaRecord): Promise<number> {
  return addAll({ database, record });
}
