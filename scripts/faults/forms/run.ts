// Plays many runs of a form that saves by itself: `npm run faults:forms -- --runs 1000 --seed 1`. `--history` tells what came before a failure.
import { parseArgs } from 'node:util';
import { SimulatedTime } from '../simulated-time.ts';
import { FormRun } from './form-run.ts';
import { loadForm } from './load-form.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '200' },
    history: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

const program = await loadForm();
const first = Number(options.seed);
let failures = 0;
for (let seed = first; seed < first + Number(options.runs); seed++) {
  await program.erase();
  const run = new FormRun(seed, program, new SimulatedTime(seed));
  try {
    await run.play();
  } catch (error) {
    failures++;
    print(`Seed ${seed}: ${(error as Error).message}`);
    if (options.history) {
      print(run.history.join('\n'));
    }
  }
}
print(`${options.runs} runs: ${failures} failed`);
process.exit(failures > 0 ? 1 : 0);
