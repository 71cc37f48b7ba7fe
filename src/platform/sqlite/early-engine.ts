import type { WorkerQuestion } from '../answering-worker';
import { tryLockForTab } from '../tab-lock';
import type { Unlock } from '../tab-lock';
import { compileProgram } from './compile-program';
import { DATABASES_FOLDER, folderName, lockName } from './database-place';
import type { SqliteRequest } from './sqlite-messages';

/** Where the engine of the databases lies. */
export interface EngineFiles {
  worker: string;
  program: string;
}

/** What the page of a browser has begun to load while the application is still on its way. */
export interface EarlyEngine {
  worker: Worker;
  program: Promise<WebAssembly.Module>;
  database: EarlyDatabase;
}

/** The database that the last start opened. The next one will probably ask for it. */
export interface EarlyDatabase {
  name: string;
  /** Null when it has to be opened the ordinary way. */
  unlock: Promise<Unlock | null>;
}

declare global {
  // The script that starts it comes before the application.
  var earlyEngine: Partial<EarlyEngine> | undefined;
}

export const LAST_DATABASE_SETTING = 'last_database';
/** The number of its opening: those of the application begin after it. */
export const EARLY_OPENING = 0;

export function startEarlyEngine(files: EngineFiles): void {
  if (globalThis.earlyEngine || !isSecureContext) {
    return;
  }
  const worker = new Worker(files.worker, { type: 'module' });
  const program = compileProgram(files.program);
  globalThis.earlyEngine = { worker, program };
  // The application then starts its own.
  worker.onerror = () => delete globalThis.earlyEngine?.worker;
  program
    .then((compiled) => ask(worker, { kind: 'prepare', program: compiled }))
    .catch(() => delete globalThis.earlyEngine?.program);
  const name = localStorage.getItem(LAST_DATABASE_SETTING);
  if (name) {
    const unlock = openDatabase(name, worker, program).catch(() => null);
    globalThis.earlyEngine.database = { name, unlock };
  }
}

/** Each part is given once: what fails is loaded anew. */
export function takeEarly<Part extends keyof EarlyEngine>(
  part: Part,
): EarlyEngine[Part] | undefined {
  const taken = globalThis.earlyEngine?.[part];
  delete globalThis.earlyEngine?.[part];
  return taken;
}

async function openDatabase(
  name: string,
  worker: Worker,
  program: Promise<WebAssembly.Module>,
): Promise<Unlock | null> {
  const files = await navigator.storage.getDirectory();
  const folder = await files.getDirectoryHandle(DATABASES_FOLDER);
  // Fails when the browser has cleared the database away.
  await folder.getDirectoryHandle(folderName(name));
  const compiled = await program;
  const unlock = await tryLockForTab(lockName(name));
  if (unlock) {
    const path = `${DATABASES_FOLDER}/${folderName(name)}`;
    ask(worker, { kind: 'open', opening: EARLY_OPENING, folder: path, program: compiled });
  }
  return unlock;
}

/** The answer goes to nobody: the application asks the same again. */
function ask(worker: Worker, request: SqliteRequest): void {
  worker.postMessage({ id: 0, request } satisfies WorkerQuestion<SqliteRequest>);
}
