import { build } from 'esbuild';
import { join } from 'node:path';

export const root = join(import.meta.dirname, '../..');
const testing = 'src/lib/modules/synchronisation/testing';

/** Puts a headless device with its library into one text, which runs in Node or in a browser. */
export function buildDevice(host: 'memory' | 'browser'): Promise<string> {
  return bundle(
    `${testing}/${host}-device.web.ts`,
    host === 'memory' ? ['@sqlite.org/sqlite-wasm'] : [],
  );
}

/** The worker in which a browser keeps its databases. */
export function buildWorker(): Promise<string> {
  return bundle('src/platform/sqlite/sqlite.worker.ts');
}

async function bundle(path: string, external: string[] = []): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [join(root, path)],
    // Each device has a clock of its own.
    inject: [join(root, testing, 'device-clock.ts')],
    external,
    bundle: true,
    write: false,
    format: 'esm',
    target: 'es2022',
    logLevel: 'warning',
  });
  return outputFiles[0].text;
}
