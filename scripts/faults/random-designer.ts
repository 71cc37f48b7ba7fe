/*
 * Bundles the random designer, loads it into this process and lets it edit in series, each with a
 * fresh designer and a seed one higher than the last. An error ends its series and is collected
 * with the designer's history, and the next seed goes on.
 */
import { build } from 'esbuild';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { root } from './build-device.ts';
import { Random } from './random.ts';

const EDITS_IN_A_ROW = 500;

interface Designer {
  history: string[];
  edit(): void;
}

/** Edits origins and what follows them at random, and answers the failures with what came before. */
export async function editAtRandom(firstSeed: number, editCount: number) {
  const outfile = join(root, `.run/random-designer-${process.pid}.mjs`);
  const designer = 'src/lib/modules/config-forms/designer/form/testing/random-designer.ts';
  await build({
    entryPoints: [join(root, designer)],
    outfile,
    bundle: true,
    format: 'esm',
    platform: 'node',
    logLevel: 'warning',
  });
  const { RandomDesigner } = (await import(outfile)) as {
    RandomDesigner: new (chance: () => number) => Designer;
  };
  await rm(outfile);
  const failures: { seed: number; message: string; history: string[] }[] = [];
  // Edits are counted in whole series: 1200 play three seeds, 0 play none. A series that fails
  // early still counts as 500.
  for (let seed = firstSeed; editCount > 0; seed++) {
    const random = new Random(seed);
    const designer = new RandomDesigner(() => random.next());
    try {
      for (let edit = 0; edit < EDITS_IN_A_ROW; edit++) {
        designer.edit();
      }
    } catch (error) {
      const { message } = error as Error;
      failures.push({ seed, message, history: designer.history });
    }
    editCount -= EDITS_IN_A_ROW;
  }
  return failures;
}
