// Plays many returns to a backup: `npm run faults:backups -- --runs 200 --seed 1`. `--history` tells what came before a failure.
import { parseArgs } from 'node:util';
import { loadMemoryDevices } from '../memory-devices.ts';
import { SimulatedTime } from '../simulated-time.ts';
import { BackupRun } from './backup-run.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '20' },
    history: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

const devices = await loadMemoryDevices(2);
const first = Number(options.seed);
let failures = 0;
for (let seed = first; seed < first + Number(options.runs); seed++) {
  await Promise.all(devices.map((device) => device.erase()));
  const run = new BackupRun(seed, devices, new SimulatedTime(seed));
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
