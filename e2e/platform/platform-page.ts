/*
 * Bundles the platform for one variant in memory and serves it from a local HTTP server, so that
 * tests can run it in a real browser. Page, scripts, workers and WebAssembly files are all ready
 * in one map, by request path, before the server listens.
 */
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const root = fileURLToPath(new URL('../..', import.meta.url));

export interface PlatformPage {
  url: string;
  close(): void;
}

/**
 * Serves an empty page that holds the started platform of a build as the global `platform`. A script
 * may add more to the page before that.
 */
export async function servePlatformPage(
  variant: 'phone' | 'web',
  script = '',
): Promise<PlatformPage> {
  // The page script sets the global `platform` last, after the start has finished, which is what
  // tests wait for.
  const files = new Map<string, Uint8Array>([
    [
      '/',
      Buffer.from(
        '<!doctype html><title>Platform</title><script src="page.js" type="module"></script>',
      ),
    ],
    [
      '/page.js',
      await bundle(
        `
      import { platform } from '#platform';
      ${script}
      await platform.start();
      globalThis.platform = platform;
    `,
        variant,
      ),
    ],
    ...(await Promise.all(
      ['sqlite/sqlite', 'pictures/picture', 'camera/barcode'].map(async (worker) => {
        const script = await bundle(`import './src/platform/${worker}.worker.ts';`, variant);
        // Only the last part of the path is kept: `sqlite/sqlite` is served as `/sqlite.worker`.
        return [`/${worker.split('/')[1]}.worker`, script] as const;
      }),
    )),
    ['/sqlite3.wasm', await readPackage('@sqlite.org/sqlite-wasm/sqlite3.wasm')],
    ['/zxing_reader.wasm', await readPackage('zxing-wasm/reader/zxing_reader.wasm')],
  ]);
  const server = createServer(({ url = '' }, response) => {
    const content = files.get(url);
    const type = url.endsWith('.wasm') ? 'application/wasm' : 'text/javascript';
    response.writeHead(content ? 200 : 404, { 'content-type': url === '/' ? 'text/html' : type });
    response.end(content);
  });
  // Port 0 lets the system choose a free one, which is known only after listening has begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  return { url: `http://localhost:${port}/`, close: () => server.close() };
}

function readPackage(file: string): Promise<Uint8Array> {
  return readFile(fileURLToPath(import.meta.resolve(file)));
}

async function bundle(script: string, variant: string): Promise<Uint8Array> {
  // `conditions` decides which source an import such as `#platform` leads to; `resolveDir` makes
  // relative paths start at the project's root.
  const { outputFiles } = await build({
    stdin: { contents: script, resolveDir: root },
    bundle: true,
    write: false,
    format: 'esm',
    target: 'es2022',
    conditions: [variant],
    logLevel: 'error',
  });
  return outputFiles[0].contents;
}
