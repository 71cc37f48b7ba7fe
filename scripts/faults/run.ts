// Plays many fault runs: `npm run faults -- --runs 900 --browsers 100 --seed 1`. `--history` tells what came before a failure.
// A run without a browser goes the same way again: `--runs 1 --seed 1234`.
// `--edits 50000` also edits origins and what follows them. `--manners plain,slow` plays some back ends only.
// `--columns 1000` also plays devices with different versions of a project, whose columns come, go and get other names.
import { parseArgs } from 'node:util';
import { MANNERS } from './back-ends/manners.ts';
import type { Manners } from './back-ends/manners.ts';
import { BrowserDevice, serveDevicePage } from './browser-devices.ts';
import { ColumnRun } from './columns/column-run.ts';
import type { Device } from './device.ts';
import { FaultRun } from './fault-run.ts';
import { loadMemoryDevices } from './memory-devices.ts';
import { editAtRandom } from './random-designer.ts';
import { SimulatedTime } from './simulated-time.ts';
import { REAL_TIME } from './time.ts';
import type { Time } from './time.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '100' },
    browsers: { type: 'string', default: '0' },
    edits: { type: 'string', default: '0' },
    columns: { type: 'string', default: '0' },
    manners: { type: 'string', default: Object.keys(MANNERS).join() },
    history: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

const manners = options.manners.split(',');
let seed = Number(options.seed);
let failures = 0;

function tell(message: string, history: string[]): void {
  failures++;
  print(`Seed ${message}`);
  if (options.history) {
    print(history.join('\n'));
  }
}

async function play(devices: Device[], getTime: (manners: Manners) => Time): Promise<void> {
  const name = manners[seed % manners.length];
  await playRun(name, new FaultRun(seed, devices, getTime(MANNERS[name]), MANNERS[name]));
}

async function playRun(name: string, run: FaultRun | ColumnRun): Promise<void> {
  try {
    await run.play();
  } catch (error) {
    tell(`${seed} (${name}): ${(error as Error).message}`, run.history);
  }
  seed++;
}

for (const failure of await editAtRandom(seed, Number(options.edits))) {
  tell(`${failure.seed}: ${failure.message}`, failure.history);
}
const [first, second] = await loadMemoryDevices(2);
for (let run = 0; run < Number(options.runs); run++) {
  await Promise.all([first.erase(), second.erase()]);
  await play([first, second], ({ longestWayIn }) => new SimulatedTime(seed, longestWayIn));
}
for (let run = 0; run < Number(options.columns); run++) {
  await Promise.all([first.erase(), second.erase()]);
  await playRun('columns', new ColumnRun(seed, [first, second], new SimulatedTime(seed)));
}
if (Number(options.browsers) > 0) {
  const page = await serveDevicePage();
  for (let run = 0; run < Number(options.browsers); run++) {
    await first.erase();
    const browser = await BrowserDevice.create(page.address);
    await play([browser, first], () => REAL_TIME);
    await browser.close();
  }
  await page.close();
}
print(
  `${options.runs} runs without a browser, ${options.browsers} with one, ${options.columns} with changing columns, ${options.edits} edits: ${failures} failed`,
);
process.exit(failures > 0 ? 1 : 0);
