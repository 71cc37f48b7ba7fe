// Makes the built web player arrive sooner than Angular's builder leaves it. The program, which the builder has
// merged, is minified, and asks at once for all files that a part on demand consists of. The page itself holds the
// script that asks for the configuration. Machine code gets an address that browsers keep for good. Every file has a
// compressed one beside it, for servers that send those.
import { createHash } from 'node:crypto';
import { readFile, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { build } from 'rolldown';
import { minify } from 'rolldown/utils';
import { root } from './steps.mjs';

const compress = promisify(brotliCompress);
const folder = join(root, 'dist/web');
const machineCode = await addressMachineCode();
const files = await readdir(folder, { recursive: true });
const program = files.find((file) => /^main-.*\.js$/.test(file));

const { code, errors } = await minify(program, await askForParts(), {
  module: true,
  mangle: { toplevel: true },
});
if (errors.length > 0) {
  throw new Error(`${program} cannot be minified: ${errors[0].message}`);
}
await writeFile(join(folder, program), code);
await askInPage();
// Who puts the player on a server edits its environment.
const fixedFiles = files.filter((file) => file !== 'environment.json');
await Promise.all(
  fixedFiles.filter((file) => /\.(?:js|css|json|svg|wasm)$/.test(file)).map(writeCompressed),
);

/** The address says what the file holds. Its name stays: an older program that is kept still finds it. */
async function addressMachineCode() {
  const built = await readdir(folder);
  const scripts = built.filter((file) => file.endsWith('.js'));
  const addresses = {};
  for (const file of built.filter((each) => each.endsWith('.wasm'))) {
    const content = await readFile(join(folder, file));
    const hash = createHash('sha256').update(content).digest('hex').slice(0, 8);
    addresses[file] = `${file}?${hash}`;
    for (const script of scripts) {
      const text = await readFile(join(folder, script), 'utf8');
      if (text.includes(file)) {
        await writeFile(join(folder, script), text.replaceAll(file, addresses[file]));
      }
    }
  }
  return addresses;
}

/** A browser would learn what a file imports only when that has arrived, and ask for it then. */
async function askForParts() {
  const text = await readFile(join(folder, program), 'utf8');
  const imports = new Map();
  for (const file of files.filter((each) => /^chunk-.*\.js$/.test(each))) {
    const content = await readFile(join(folder, file), 'utf8');
    const imported = content.matchAll(/(?:from|import)\s*["'`]\.\/(chunk-[^"'`]+)["'`]/g);
    imports.set(file, new Set(Array.from(imported, ([, name]) => name)));
  }
  const collect = (file, found = new Set()) => {
    for (const name of imports.get(file) ?? []) {
      if (!found.has(name)) {
        collect(name, found.add(name));
      }
    }
    return [...found];
  };
  const calls = text.replace(/import\(["'`]\.\/(chunk-[^"'`]+)["'`]\)/g, (call, file) => {
    const others = collect(file);
    return others.length > 0 ? `(askFor(${JSON.stringify(others)}),${call})` : call;
  });
  return `${calls}\n${askFor}`;
}

/** Runs in the browser. */
function askFor(names) {
  for (const name of names) {
    const link = document.createElement('link');
    Object.assign(link, { rel: 'modulepreload', href: name });
    document.head.append(link);
  }
}

/** As a file of its own it would wait for its turn behind the program. */
async function askInPage() {
  const { output } = await build({
    input: join(root, 'src/web/ask-early.ts'),
    output: { format: 'iife', minify: true },
    transform: { define: { DATABASE_FILES: JSON.stringify(await findDatabaseFiles()) } },
    write: false,
  });
  const page = join(folder, 'index.html');
  const text = await readFile(page, 'utf8');
  const script = `<script>${output[0].code.trim()}</script>`;
  await writeFile(
    page,
    text.replace(/<link rel="preload"[^>]*>/, (link) => link + script),
  );
}

async function findDatabaseFiles() {
  const contents = await Promise.all(
    files
      .filter((file) => /^worker-.*\.js$/.test(file))
      .map(async (file) => ({ file, text: await readFile(join(folder, file), 'utf8') })),
  );
  return {
    worker: contents.find(({ text }) => text.includes('sqlite3_open')).file,
    program: machineCode['sqlite3.wasm'],
  };
}

async function writeCompressed(file) {
  const content = await readFile(join(folder, file));
  const params = { [constants.BROTLI_PARAM_SIZE_HINT]: content.length };
  await writeFile(join(folder, `${file}.br`), await compress(content, { params }));
}
