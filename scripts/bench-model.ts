// Measures how long a large configuration takes to decode and to check for consistency.
// The first row is what counts: a load decodes once, in code that has not run before.
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const LIMITS = { decoding: 150, checking: 300 };
const bundle = fileURLToPath(new URL('../.run/model-benchmark.mjs', import.meta.url));

// The model's decorators are more than Node runs by itself.
await build({
  entryPoints: [
    fileURLToPath(
      new URL(
        '../src/lib/modules/config-management/model/decoder/model.benchmark.ts',
        import.meta.url,
      ),
    ),
  ],
  outfile: bundle,
  bundle: true,
  format: 'esm',
  platform: 'node',
  logLevel: 'warning',
});

const { measureModel } = (await import(bundle)) as {
  measureModel: (
    pageCount: number,
  ) => Record<'pages' | 'elements' | 'decoding' | 'checking', number>;
};

const rows = [200, 200, 400, 800].map((pageCount) => measureModel(pageCount));
console.table(
  rows.map(({ decoding, checking, ...size }) => ({
    ...size,
    'decoding (ms)': Math.round(decoding),
    'checking (ms)': Math.round(checking),
  })),
);

const [first] = rows;
if (first.decoding > LIMITS.decoding || first.checking > LIMITS.checking) {
  console.error(
    `Too slow: at most ${LIMITS.decoding} ms to decode and ${LIMITS.checking} ms to check.`,
  );
  process.exitCode = 1;
}
