import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { answerRequests } from '../answering-worker';
import { isJournalDamaged } from './journal';
import { SqliteConnection } from './sqlite-connection';
import type { OpenRequest, SqliteRequest } from './sqlite-messages';
import { answerSqlRequests } from './sqlite-requests';
import type { SqlAnswer } from './sqlite-requests';

// The database, its journal and one to spare.
const FILES_OF_A_DATABASE = 3;
const JOURNAL = '/main-wal';
const HANDOVER_ATTEMPTS = 50;
const HANDOVER_PAUSE_MILLISECONDS = 100;
// Lists read their tables again after each write. They then find them in memory, not on a slow disk.
const KEPT_KILOBYTES = 32_000;
/** How long after the last write its journal is moved over into the database. In milliseconds. */
const REST = 300;

interface OpenDatabase {
  connection: SqliteConnection;
  /** When its journal is moved over; 0 while there is nothing in it. */
  moveTimer: number;
  close(): void;
}

// Requests wait for their database in the order in which they came; each then runs in one go.
const databases = new Map<number, Promise<OpenDatabase>>();
let engine: Promise<Sqlite3Static> | null = null;
let attempts = 0;

answerRequests(handle);

/** Answers with one entry for each request to a database. */
async function handle(request: SqliteRequest): Promise<SqlAnswer[]> {
  switch (request.kind) {
    case 'prepare':
      await startEngine(request.program);
      return [];
    case 'open': {
      // The page may have begun to open it.
      const opening = databases.get(request.opening) ?? open(request);
      databases.set(request.opening, opening);
      await opening;
      return [];
    }
    case 'run': {
      const database = await find(request.opening);
      if (request.requests.some(({ kind }) => kind !== 'read')) {
        clearTimeout(database.moveTimer);
        database.moveTimer = self.setTimeout(() => moveJournal(database), REST);
      }
      return answerSqlRequests(database.connection, request.requests);
    }
    case 'rest':
      for (const database of await Promise.allSettled(databases.values())) {
        if (database.status === 'fulfilled') {
          moveJournal(database.value);
        }
      }
      return [];
    case 'close': {
      const database = find(request.opening);
      databases.delete(request.opening);
      (await database).close();
      return [];
    }
  }
}

/** What lies in the database itself can't be lost with a damaged journal. */
function moveJournal(database: OpenDatabase): void {
  if (!database.moveTimer) {
    return;
  }
  clearTimeout(database.moveTimer);
  database.moveTimer = 0;
  try {
    database.connection.control('PRAGMA wal_checkpoint(TRUNCATE)');
  } catch (error) {
    // It stays in the journal, and moves with the next write.
    console.warn('The journal of a database stays', error);
  }
}

async function find(opening: number): Promise<OpenDatabase> {
  const database = databases.get(opening);
  if (!database) {
    throw new Error('The database is closed');
  }
  return database;
}

async function open({ folder, program }: OpenRequest): Promise<OpenDatabase> {
  const sqlite = await startEngine(program);
  if (folder === null) {
    const connection = new SqliteConnection(sqlite, new sqlite.oo1.DB(':memory:'));
    return { connection, moveTimer: 0, close: () => connection.close() };
  }
  const pool = await openFiles(sqlite, folder);
  let database: InstanceType<typeof pool.OpfsSAHPoolDb> | null = null;
  try {
    // An interrupted first opening leaves fewer.
    await pool.reserveMinimumCapacity(FILES_OF_A_DATABASE);
    if (pool.getFileNames().includes(JOURNAL) && isJournalDamaged(pool.exportFile(JOURNAL))) {
      throw new Error('The journal is damaged: database disk image is malformed');
    }
    database = new pool.OpfsSAHPoolDb('/main');
    // A write then costs one wait for the disk. Only a database that nobody shares can work like this.
    database.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL');
    database.exec(`PRAGMA cache_size = -${KEPT_KILOBYTES}`);
  } catch (error) {
    database?.close();
    pool.pauseVfs();
    throw error;
  }
  const connection = new SqliteConnection(sqlite, database);
  const opened = {
    connection,
    moveTimer: 0,
    close() {
      clearTimeout(opened.moveTimer);
      connection.close();
      pool.pauseVfs();
    },
  };
  return opened;
}

/** What could not be loaded is loaded again by the next opening. */
function startEngine(program: WebAssembly.Module): Promise<Sqlite3Static> {
  if (!engine) {
    engine = loadEngine(program);
    engine.catch(() => (engine = null));
  }
  return engine;
}

function loadEngine(program: WebAssembly.Module): Promise<Sqlite3Static> {
  Object.assign(globalThis, {
    sqlite3ApiConfig: {
      disable: { vfs: { opfs: true, 'opfs-vfs': true, 'opfs-wl': true, kvvfs: true } },
    },
  });
  // The types leave out the options of the function.
  const start: (options: object) => Promise<Sqlite3Static> = sqlite3InitModule;
  return start({
    instantiateWasm: (
      imports: WebAssembly.Imports,
      use: (instance: WebAssembly.Instance, program: WebAssembly.Module) => void,
    ) => {
      void WebAssembly.instantiate(program, imports).then((instance) => use(instance, program));
      return {};
    },
  });
}

/** A tab that was just closed may hold the files for a moment longer. */
async function openFiles(sqlite: Sqlite3Static, folder: string) {
  for (let attempt = 1; ; attempt++) {
    try {
      return await sqlite.installOpfsSAHPoolVfs({
        name: `database-${++attempts}`,
        directory: folder,
        initialCapacity: FILES_OF_A_DATABASE,
        preserveOnInitFailure: true,
      });
    } catch (error) {
      if (attempt === HANDOVER_ATTEMPTS || !isHeldElsewhere(error)) {
        throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, HANDOVER_PAUSE_MILLISECONDS));
    }
  }
}

function isHeldElsewhere(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'NoModificationAllowedError';
}
