// Plays many runs of two designers: `npm run faults:designers -- --runs 1000 --seed 1`. `--history` tells what came before a failure.
// The network decides what comes first, so a seed seldom goes the same way twice: `--same` plays it again and again.
import { parseArgs } from 'node:util';
import { buildDesigner } from '../build-device.ts';
import { loadPrograms } from '../load-programs.ts';
import { DesignerRun } from './designer-run.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '100' },
    history: { type: 'boolean', default: false },
    same: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

const modules = await loadPrograms(await buildDesigner(), 3);
const programs = modules.map(({ FormDesigner }) => new FormDesigner());
const first = Number(options.seed);
let failures = 0;
for (let count = 0; count < Number(options.runs); count++) {
  const seed = options.same ? first : first + count;
  const run = new DesignerRun(seed, programs);
  try {
    await run.play();
  } catch (error) {
    failures++;
    print(`Seed ${seed}: ${(error as Error).message}`);
    if (options.history) {
      print(run.history.join('\n'));
      print((error as Error).stack);
    }
  }
}
print(`${options.runs} runs: ${failures} failed`);
process.exit(failures > 0 ? 1 : 0);
