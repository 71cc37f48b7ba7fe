import { build } from 'esbuild';
import type { Plugin } from 'esbuild';
import { readFile } from 'node:fs/promises';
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

/** Puts a tab of the designer without screens into one text. */
export function buildDesigner(): Promise<string> {
  const testing = 'src/lib/modules/config-management/online/testing';
  return bundle(
    `${testing}/headless-designer.web.ts`,
    ['@sqlite.org/sqlite-wasm'],
    `${testing}/browser-page.ts`,
  );
}

/** The worker in which a browser keeps its databases. */
export function buildWorker(): Promise<string> {
  return bundle('src/platform/sqlite/sqlite.worker.ts');
}

async function bundle(
  path: string,
  external: string[] = [],
  // Each device has a clock of its own.
  own = `${testing}/device-clock.ts`,
): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [join(root, path)],
    inject: [join(root, own)],
    external,
    plugins: [withoutTemplates],
    bundle: true,
    write: false,
    format: 'esm',
    target: 'es2022',
    logLevel: 'warning',
  });
  return outputFiles[0].text;
}

/** Services name components, which would fetch their templates though nobody shows them. */
const withoutTemplates: Plugin = {
  name: 'without-templates',
  setup: ({ onLoad }) =>
    onLoad({ filter: /\.component\.ts$/ }, async ({ path }) => {
      const text = await readFile(path, 'utf8');
      const contents = text
        .replace(/templateUrl: '.*'/, "template: ''")
        .replace(/styleUrl: '.*'/, "styles: ''");
      return { loader: 'ts', contents };
    }),
};
