// Damages what the servers and the player take in: `npm run damage -- --requests 1800 --starts 200 --seed 1`.
// Build the player first.
import { chromium } from '@playwright/test';
import { parseArgs } from 'node:util';
import { findBrowser } from '../browser.mjs';
import { prepare, serveDamagedProject, startDamaged } from './player-run.ts';
import { sendDamagedRequests } from './request-run.ts';
import { validRequests } from './valid-requests.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    requests: { type: 'string', default: '1800' },
    starts: { type: 'string', default: '200' },
  },
});
const firstSeed = Number(options.seed);
/**
 * Kept before the console is silenced, for the results still have to show.
 */
const print = console.log;
// The servers report each of the failures themselves.
console.log = console.warn = console.error = () => {};
let failures = 0;

function tell(seed: number, fault: string): void {
  failures++;
  print(`Seed ${seed}: ${fault}`);
}

/**
 * Rounded up to whole rounds: 1800 asked over 66 known requests are 28 rounds, so 1848 requests
 * with the seeds 1 to 28.
 */
const rounds = Math.ceil(Number(options.requests) / validRequests.length);
for (let seed = firstSeed; seed < firstSeed + rounds; seed++) {
  (await sendDamagedRequests(seed)).forEach((fault) => tell(seed, fault));
}

const project = await serveDamagedProject();
const browser = await chromium.launch({ executablePath: findBrowser() });
/**
 * Playwright's routes don't see what a service worker fetches, and the damaged answers are put in
 * by a route.
 */
let page = await browser.newPage({ serviceWorkers: 'block' });
await prepare(page, project);
// The starts share one page while they go well, so each meets the storage that those before it
// left.
for (let seed = firstSeed; seed < firstSeed + Number(options.starts); seed++) {
  const fault = await startDamaged(page, project, seed);
  if (fault) {
    tell(seed, fault);
    // A page from newPage has storage of its own, so the next seed starts without the old damage
    // and with the document stored anew.
    await page.close();
    page = await browser.newPage({ serviceWorkers: 'block' });
    await prepare(page, project);
  }
}
await browser.close();
await project.close();
print(
  `${rounds * validRequests.length} damaged requests and ${options.starts} damaged starts: ${failures} went wrong`,
);
process.exit(failures > 0 ? 1 : 0);
