import sqlite3InitModule, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { SqliteConnection, type SqlOutcome } from './sqlite-connection';
import type { SqliteAnswer, SqliteQuestion, SqliteRequest } from './sqlite-messages';

// The database, its journal and one to spare.
const FILES_OF_A_DATABASE = 3;
const HANDOVER_ATTEMPTS = 50;
const HANDOVER_PAUSE_MILLISECONDS = 100;

type OpenRequest = Extract<SqliteRequest, { kind: 'open' }>;

interface OpenDatabase {
  connection: SqliteConnection;
  release(): void;
}

const databases = new Map<number, OpenDatabase>();
let engine: Promise<Sqlite3Static> | null = null;
let attempts = 0;

addEventListener('message', async ({ data }: MessageEvent<SqliteQuestion>) => {
  const answer: SqliteAnswer = { id: data.id };
  try {
    answer.outcomes = await handle(data.request);
  } catch (error) {
    answer.failure = error instanceof Error ? error.message : String(error);
  }
  postMessage(answer);
});

function handle(request: SqliteRequest): SqlOutcome[] | Promise<SqlOutcome[]> {
  switch (request.kind) {
    case 'open':
      return open(request);
    case 'run': {
      const { connection } = find(request.opening);
      return request.isTransaction
        ? connection.transaction(request.statements)
        : request.statements.map(({ sql, parameters }) => connection.execute(sql, parameters));
    }
    case 'close': {
      const { connection, release } = find(request.opening);
      databases.delete(request.opening);
      connection.close();
      release();
      return [];
    }
  }
}

function find(opening: number): OpenDatabase {
  const database = databases.get(opening);
  if (!database) {
    throw new Error('The database is closed');
  }
  return database;
}

async function open({ opening, folder, engineUrl }: OpenRequest): Promise<SqlOutcome[]> {
  engine ??= loadEngine(engineUrl);
  const sqlite = await engine;
  const pool = await openFiles(sqlite, folder);
  const connection = new SqliteConnection(sqlite, new pool.OpfsSAHPoolDb('/main'));
  // A write then costs one wait for the disk. Only a database that nobody shares can work like this.
  connection.execute('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL');
  databases.set(opening, { connection, release: () => pool.pauseVfs() });
  return [];
}

function loadEngine(engineUrl: string): Promise<Sqlite3Static> {
  Object.assign(globalThis, {
    sqlite3ApiConfig: {
      disable: { vfs: { opfs: true, 'opfs-vfs': true, 'opfs-wl': true, kvvfs: true } },
    },
  });
  // The types leave out the options of the function.
  const start: (options: object) => Promise<Sqlite3Static> = sqlite3InitModule;
  return start({ locateFile: () => engineUrl });
}

/** A tab that was just closed may hold the files for a moment longer. */
async function openFiles(sqlite: Sqlite3Static, folder: string) {
  for (let attempt = 1; ; attempt++) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs({
        name: `database-${++attempts}`,
        directory: folder,
        initialCapacity: FILES_OF_A_DATABASE,
        preserveOnInitFailure: true,
      });
      // An interrupted first opening leaves fewer.
      await pool.reserveMinimumCapacity(FILES_OF_A_DATABASE);
      return pool;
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
