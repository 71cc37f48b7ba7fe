// Runs on any Node from 20 on, before anything is installed: sets up what is missing, then builds or tests.
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { findBrowser, installBrowser } from './browser.mjs';
import { explain, fail, root, run, step } from './steps.mjs';
import { isBuilt } from './builds.mjs';

// The tools run on the Node that the project brings along.
process.env.PATH = join(root, 'node_modules/.bin') + delimiter + process.env.PATH;
// Keeps the Angular CLI from stopping a run to ask about usage data.
process.env.NG_CLI_ANALYTICS = 'false';

const buildCommands = {
  web: 'npm run build:web',
  phone: 'npm run build:phone',
  package: 'ng build phone --configuration package',
};
/**
 * `install` has nothing left to do, since the packages are installed before whichever command was
 * chosen.
 */
const commands = { install: () => {}, build: buildMissing, test };
const command = commands[process.argv[2]];
if (!command) {
  fail('Say what to run: npm start, or npm test.');
}
await installPackages();
await command();

async function installPackages() {
  // The stamp holds the hash of the lock file that was last installed. It lies within
  // `node_modules`, so deleting that folder also brings about a new installation.
  const stamp = join(root, 'node_modules/.installed');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) {
    return;
  }
  await step('Installing packages', () => run('npm ci --no-audit --no-fund --loglevel=error'), {
    advice: 'Is the npm registry reachable? `npm ping` tells. Then run the command again.',
  });
  // Has to come after `npm ci`, which empties `node_modules` and the stamp with it. An
  // installation that breaks off leaves none, and the next run starts over.
  writeFileSync(stamp, wanted);
}

async function buildMissing() {
  // The package build is left out here; only the tests ask for it.
  const missing = ['web', 'phone'].filter((build) => !isBuilt(build));
  if (missing.length > 0) {
    await step('Building the application', () => buildAll(missing), {
      advice: 'The lines above name the file and line to mend.',
    });
  }
}

async function test() {
  for (const name of ['chromium', 'firefox']) {
    // Later commands inherit the browser's path as `CHROMIUM` or `FIREFOX`. One that is found is
    // not installed again.
    process.env[name.toUpperCase()] =
      findBrowser(name) ?? (await step(`Installing ${name}`, () => installBrowser(name)));
  }
  const advice = 'The lines above tell what failed.';
  await step('Checking types', () => run('npm run types'), { advice });
  await step('Unit tests and builds', unitTestsAndBuilds, { advice });
  await step('Browser tests', () => run('npx playwright test'), { advice });
  explain('All tests passed');
}

async function unitTestsAndBuilds() {
  // All four run at once, and the first failure rejects the whole step without stopping the
  // others. The builds add only an empty text to the joined output.
  const results = await Promise.all([
    run('npm run unit'),
    run('npm run unit:phone'),
    run('npm run unit:tools'),
    buildAll(['web', 'phone', 'package'].filter((build) => !isBuilt(build))),
  ]);
  return results.join('\n');
}

async function buildAll(builds) {
  await Promise.all(builds.map((build) => run(buildCommands[build])));
  return '';
}
