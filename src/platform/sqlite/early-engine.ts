import type { WorkerQuestion } from '../answering-worker';
import { compileProgram } from './compile-program';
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
}

declare global {
  // The script that starts it comes before the application.
  var earlyEngine: Partial<EarlyEngine> | undefined;
}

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
    .then((compiled) => {
      const request: SqliteRequest = { kind: 'prepare', program: compiled };
      worker.postMessage({ id: 0, request } satisfies WorkerQuestion<SqliteRequest>);
    })
    .catch(() => delete globalThis.earlyEngine?.program);
}

/** Each part is given once: what fails is loaded anew. */
export function takeEarly<Part extends keyof EarlyEngine>(
  part: Part,
): EarlyEngine[Part] | undefined {
  const taken = globalThis.earlyEngine?.[part];
  delete globalThis.earlyEngine?.[part];
  return taken;
}
