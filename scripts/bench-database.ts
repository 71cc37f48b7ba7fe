// Compares the database layer with plain SQLite in a worker, in the same browser and with the same tables.
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import { build } from 'esbuild';
import { findBrowser } from './browser.mjs';

/**
 * No server listens here, as the route below answers from memory. Browsers count localhost as
 * secure even over http, and a page must be secure to be cut off from others.
 */
const ADDRESS = 'http://localhost/';
// The browser's clock is exact to 5 µs in a page that is cut off from others, and to 100 µs elsewhere.
const PRECISE_CLOCK = {
  'cross-origin-opener-policy': 'same-origin',
  'cross-origin-embedder-policy': 'require-corp',
};
const root = fileURLToPath(new URL('..', import.meta.url));

/**
 * The times are in milliseconds. The limit is no time but the highest allowed ratio of layer to
 * plain.
 */
interface DatabaseTimes {
  operation: string;
  layer: number;
  plain: number;
  limit: number;
}

/**
 * Nothing is written to disk: the single entry point gives one output, whose text is returned.
 */
async function bundle(path: string): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [join(root, path)],
    bundle: true,
    write: false,
    format: 'esm',
    target: 'es2022',
    conditions: ['phone'],
    logLevel: 'warning',
  });
  return outputFiles[0].text;
}

const files = new Map<string, { contentType: string; body: string | Buffer }>();
files.set('/', { contentType: 'text/html', body: '<!doctype html><title>Benchmark</title>' });
for (const [address, path] of [
  ['/page.js', 'src/lib/modules/storage/database/database.benchmark.ts'],
  ['/sqlite.worker', 'src/platform/sqlite/sqlite.worker.ts'],
  ['/plain-sqlite.worker', 'scripts/plain-sqlite.worker.mjs'],
]) {
  files.set(address, { contentType: 'text/javascript', body: await bundle(path) });
}
files.set('/sqlite3.wasm', {
  contentType: 'application/wasm',
  body: await readFile(fileURLToPath(import.meta.resolve('@sqlite.org/sqlite-wasm/sqlite3.wasm'))),
});

// A private window, which a browser without a profile folder opens, stores several times slower.
const profile = await mkdtemp(join(tmpdir(), 'bench-database-'));
const browser = await chromium.launchPersistentContext(profile, { executablePath: findBrowser() });
try {
  // The route is set before the page opens, so no request gets past it. An address that isn't in
  // the map is aborted, and a query is ignored in the lookup. Workers need the headers too, so
  // each answer bears them.
  await browser.route('**', (route) => {
    const file = files.get(new URL(route.request().url()).pathname);
    return file ? route.fulfill({ ...file, headers: PRECISE_CLOCK }) : route.abort();
  });
  const page = await browser.newPage();
  page.on('console', (message) => message.type() === 'error' && console.error(message.text()));
  await page.goto(ADDRESS);
  const rows = await page.evaluate(async () => {
    // The path exists only in the browser. The cast to string keeps TypeScript from looking for
    // such a module.
    const { measureDatabase } = await import('/page.js' as string);
    return (await measureDatabase()) as DatabaseTimes[];
  });
  console.table(
    rows.map(({ operation, layer, plain, limit }) => ({
      operation,
      'layer (ms)': Number(layer.toFixed(3)),
      'plain (ms)': Number(plain.toFixed(3)),
      ratio: Number((layer / plain).toFixed(2)),
      'at most': limit,
    })),
  );
  // With 3 ms against 2 ms the ratio is 1.5, which is too slow for a limit of 1.4. The exact ratio
  // is compared, so a row that the table shows at its limit may still fail.
  if (rows.some(({ layer, plain, limit }) => layer / plain > limit)) {
    console.error('Too slow');
    // Setting the code instead of exiting at once lets the finally block run.
    process.exitCode = 1;
  }
} finally {
  // The browser uses the profile until it is closed, so the folder is removed after that.
  await browser.close();
  await rm(profile, { recursive: true, force: true });
}
