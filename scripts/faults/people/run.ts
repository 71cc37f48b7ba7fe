// Plays many days of several people with one tablet: `npm run faults:people -- --days 300 --seed 1`. `--history` tells what
// came before a failure. The machine decides what comes first, so a seed seldom goes the same way twice: `--same` plays it again and again.
import { parseArgs } from 'node:util';
import { loadTablet } from './load-tablet.ts';
import { WorkshopDay } from './workshop-day.ts';
import { Workshop } from './workshop.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    days: { type: 'string', default: '100' },
    history: { type: 'boolean', default: false },
    same: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

const tablet = await loadTablet();
const workshop = await Workshop.create();
const first = Number(options.seed);
let failures = 0;
for (let count = 0; count < Number(options.days); count++) {
  const seed = options.same ? first : first + count;
  const day = new WorkshopDay(seed, tablet, workshop);
  try {
    await day.play();
  } catch (error) {
    failures++;
    print(`Seed ${seed}: ${(error as Error).message}`);
    if (options.history) {
      print(day.history.join('\n'));
    }
  }
}
await workshop.close();
print(`${options.days} days: ${failures} failed`);
process.exit(failures > 0 ? 1 : 0);
