// Makes the built web player arrive sooner than Angular's builder leaves it. The scripts are merged into fewer files,
// and the program asks at once for all that a part on demand consists of. The page itself holds what comes before the
// program. Machine code gets an address that browsers keep for good. Every file has a compressed one beside it, for
// servers that send those.
import { createHash } from 'node:crypto';
import { readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { build, rolldown } from 'rolldown';
import { minify } from 'rolldown/utils';
import { root } from './steps.mjs';

/** A larger one is not worth loading for those that need others. In characters. */
const LARGEST_SHARED_SCRIPT = 10_000;

const compress = promisify(brotliCompress);
const folder = join(root, 'dist/web');
const machineCode = await addressMachineCode();
await mergeScripts();
const files = await readdir(folder, { recursive: true });
await Promise.all(files.filter((file) => /^worker-.*\.js$/.test(file)).map(minifyWorker));
await moveIntoPage();
await buildPageWorker();
// Who puts the player on a server edits its environment.
const fixedFiles = (await readdir(folder, { recursive: true })).filter(
  (file) => file !== 'environment.json',
);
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

/** Each file costs a request, and takes the page some milliseconds: small ones that others share become one. */
async function mergeScripts() {
  const built = await readdir(folder);
  const input = built.find((file) => /^main-.*\.js$/.test(file));
  const merged = new Set();
  const bundle = await rolldown({
    input,
    preserveEntrySignatures: 'allow-extension',
    plugins: [
      {
        name: 'built-scripts',
        resolveId: (id) => id.replace(/^\.\//, ''),
        load(id) {
          merged.add(id);
          return readFile(join(folder, id), 'utf8').then(renameInternals);
        },
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: { toplevel: true } },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: 'chunk-[hash].js',
    codeSplitting: {
      includeDependenciesRecursively: false,
      groups: [
        { name: 'main', tags: ['$initial'], priority: 1 },
        { name: 'shared', minShareCount: 2, maxModuleSize: LARGEST_SHARED_SCRIPT },
      ],
    },
  });
  await Promise.all([...merged].map((file) => rm(join(folder, file))));
  await Promise.all(
    output.map(({ fileName, code, isEntry }) =>
      writeFile(join(folder, fileName), escapeLetters(isEntry ? askForParts(code, output) : code)),
    ),
  );
  const program = output.find(({ isEntry }) => isEntry);
  const page = await readFile(join(folder, 'index.html'), 'utf8');
  await writeFile(join(folder, 'index.html'), page.replaceAll(input, program.fileName));
}

/**
 * A single letter beyond Latin makes the browser keep the whole text at twice the size, and read it more slowly.
 * Angular marks its internals with one.
 */
function renameInternals(code) {
  return code.replaceAll('ɵ', '_ng');
}

function escapeLetters(code) {
  return code.replace(
    /[^\0-\x7f]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}

/** A browser would learn what a file imports only when that has arrived, and ask for it then. */
function askForParts(code, scripts) {
  const collect = (file, found = new Set()) => {
    const { imports } = scripts.find(({ fileName }) => fileName === file);
    for (const name of imports.filter((each) => !each.startsWith('main') && !found.has(each))) {
      collect(name, found.add(name));
    }
    return [...found];
  };
  const calls = code.replace(/import\(["'`]\.\/(chunk-[^"'`]+)["'`]\)/g, (call, file) => {
    const others = collect(file);
    return others.length > 0 ? `(askFor(${JSON.stringify(others)}),${call})` : call;
  });
  return `${calls}\n${askFor}`;
}

async function minifyWorker(file) {
  const text = await readFile(join(folder, file), 'utf8');
  const { code, errors } = await minify(file, text, { module: true, mangle: { toplevel: true } });
  if (errors.length > 0) {
    throw new Error(`${file} cannot be minified: ${errors[0].message}`);
  }
  await writeFile(join(folder, file), code);
}

/** Runs in the browser. */
function askFor(names) {
  for (const name of names) {
    const link = document.createElement('link');
    Object.assign(link, { rel: 'modulepreload', href: name });
    document.head.append(link);
  }
}

/** As a file of its own, what comes before the program would be one more request, and wait behind it. */
async function moveIntoPage() {
  const { output } = await build({
    input: join(root, 'src/web/start/before-program.ts'),
    output: { format: 'iife', minify: true },
    transform: { define: { DATABASE_FILES: JSON.stringify(await findDatabaseFiles()) } },
    write: false,
  });
  const page = join(folder, 'index.html');
  const text = await readFile(page, 'utf8');
  const script = `<script>${output[0].code.trim()}</script>`;
  const [file, program] = text.match(/<script src=[^>]*><\/script>/g);
  await rm(join(folder, /polyfills[^"]*/.exec(file)[0]));
  await writeFile(
    page,
    text
      .replace(file, '')
      .replace(program, '')
      // The request for the program goes out before this script runs.
      .replace(/<link rel="preload"[^>]*>/, (link) => program + link + script),
  );
}

/** The browser asks for it by this name at each visit. */
async function buildPageWorker() {
  const input = join(root, 'src/web/start/kept-page/kept-page.worker.ts');
  const file = join(folder, 'kept-page.worker.js');
  await build({ input, output: { file, format: 'iife', minify: true } });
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
