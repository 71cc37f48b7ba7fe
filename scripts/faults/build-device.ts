import { build } from 'esbuild';
import type { BuildOptions, Plugin } from 'esbuild';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DEVICE_GLOBALS } from './device-globals.ts';

export const root = join(import.meta.dirname, '../..');
const testing = 'src/lib/modules/synchronisation/testing';
/** Each device has one of its own. */
const CLOCK = join(root, testing, 'device-clock.ts');

const withDeviceGlobals = Object.fromEntries(
  DEVICE_GLOBALS.flatMap((name) =>
    [name, `globalThis.${name}`].map((key) => [key, `deviceGlobals.${name}`]),
  ),
);

/** Puts a headless device with its library into one text, which runs in a browser. */
export function buildBrowserDevice(): Promise<string> {
  return bundle(`${testing}/browser-device.web.ts`);
}

/** Likewise for this process, whose own timers and requests are not those of the device. */
export function buildMemoryDevice(program = `${testing}/memory-device.web.ts`): Promise<string> {
  return bundle(program, {
    external: ['@sqlite.org/sqlite-wasm', 'fake-indexeddb'],
    inject: [CLOCK, join(root, testing, 'device-files.ts')],
    define: withDeviceGlobals,
  });
}

/** Likewise for a tablet on which several people sign in. */
export function buildTablet(): Promise<string> {
  return bundle(`${testing}/headless-tablet.web.ts`, {
    external: ['@sqlite.org/sqlite-wasm'],
    define: withDeviceGlobals,
    // A run knows its place as long as each wait is a call of `then`, as in the application.
    supported: { 'async-await': false, 'async-generator': false, 'for-await': false },
  });
}

/** Puts a tab of the designer without screens into one text. */
export function buildDesigner(): Promise<string> {
  const testing = 'src/lib/modules/config-management/online/testing';
  return bundle('src/lib/modules/config-forms/designer/form/testing/form-designer.web.ts', {
    external: ['@sqlite.org/sqlite-wasm'],
    inject: [join(root, testing, 'browser-page.ts')],
  });
}

/** The worker in which a browser keeps its databases. */
export function buildWorker(): Promise<string> {
  return bundle('src/platform/sqlite/sqlite.worker.ts');
}

async function bundle(path: string, options: BuildOptions = {}): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [join(root, path)],
    inject: [CLOCK],
    ...options,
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
    onLoad({ filter: /\.component(\.\w+)?\.ts$/ }, async ({ path }) => {
      const text = await readFile(path, 'utf8');
      const contents = text
        .replace(/templateUrl: '.*'/, "template: ''")
        .replace(/styleUrl: '.*'/, "styles: ''");
      return { loader: 'ts', contents };
    }),
};
