// Plays many fault runs: `npm run faults -- --runs 900 --browsers 100 --seed 1`. `--history` tells what came before a failure.
import { parseArgs } from 'node:util';
import { BrowserDevice, serveDevicePage } from './browser-devices.ts';
import type { Device } from './device.ts';
import { FaultRun } from './fault-run.ts';
import { loadMemoryDevices } from './memory-devices.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '100' },
    browsers: { type: 'string', default: '0' },
    history: { type: 'boolean', default: false },
  },
});
const print = console.log;
// The library reports each of the faults that it meets.
console.log = console.warn = console.error = () => {};

let seed = Number(options.seed);
let failures = 0;

async function play(devices: Device[]): Promise<void> {
  const run = new FaultRun(seed, devices);
  try {
    await run.play();
  } catch (error) {
    failures++;
    print(`Seed ${seed}: ${(error as Error).message}`);
    if (options.history) {
      print(run.history.join('\n'));
    }
  }
  seed++;
}

const [first, second] = await loadMemoryDevices(2);
for (let run = 0; run < Number(options.runs); run++) {
  await Promise.all([first.erase(), second.erase()]);
  await play([first, second]);
}
if (Number(options.browsers) > 0) {
  const page = await serveDevicePage();
  for (let run = 0; run < Number(options.browsers); run++) {
    await first.erase();
    const browser = await BrowserDevice.create(page.address);
    await play([browser, first]);
    await browser.close();
  }
  await page.close();
}
print(
  `${options.runs} runs without a browser and ${options.browsers} with one: ${failures} failed`,
);
process.exit(failures > 0 ? 1 : 0);
