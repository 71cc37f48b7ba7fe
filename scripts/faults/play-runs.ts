import { parseArgs } from 'node:util';

/** What happens to somebody, by a seed. */
export interface SeededRun {
  readonly history: string[];
  /** Fails when something got lost. */
  play(): Promise<unknown>;
}

/** What the command line says: `--runs 200 --seed 1`. */
const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string' },
    /** Tells what came before a failure. */
    history: { type: 'boolean', default: false },
    /** Plays one seed again and again: some runs seldom go the same way twice. */
    same: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

/** Plays one run after the other, and tells which failed. Answers how many did. */
export async function playRuns(
  usualCount: number,
  create: (seed: number) => SeededRun | Promise<SeededRun>,
): Promise<number> {
  const first = Number(options.seed);
  const runs = Number(options.runs ?? usualCount);
  let failures = 0;
  for (let count = 0; count < runs; count++) {
    const seed = options.same ? first : first + count;
    const run = await create(seed);
    try {
      await run.play();
    } catch (error) {
      failures++;
      const { message, stack } = error as Error;
      print(`Seed ${seed}: ${message}`);
      if (options.history) {
        print([...run.history, stack].join('\n'));
      }
    }
  }
  print(`${runs} runs: ${failures} failed`);
  return failures;
}
