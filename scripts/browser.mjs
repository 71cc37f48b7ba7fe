/*
 * Finds a browser on this machine, or installs one. The search only looks at paths, while the
 * installation runs commands and tries one way after the other until a path comes out. Both take
 * the name of an entry in the table, which is also the name of the browser type in Playwright.
 */
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { run } from './steps.mjs';

const browsers = {
  chromium: {
    variable: 'CHROMIUM',
    names: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'],
    applications: [
      '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
      '/Applications/Chromium.app/Contents/MacOS/Chromium',
      'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
    ],
    packages: 'chromium fonts-liberation',
  },
  firefox: {
    variable: 'FIREFOX',
    names: ['firefox-esr', 'firefox'],
    applications: [
      '/Applications/Firefox.app/Contents/MacOS/firefox',
      'C:\\Program Files\\Mozilla Firefox\\firefox.exe',
    ],
    packages: 'firefox-esr',
  },
};

/** The path of a Chromium or Chrome, or of a Firefox, on this machine, or undefined. CHROMIUM and FIREFOX name others. */
export function findBrowser(name = 'chromium') {
  const { variable, names, applications } = browsers[name];
  const folders = (process.env.PATH ?? '').split(delimiter);
  // Goes folder by folder, so an earlier folder in PATH wins over an earlier name in the list.
  const onPath = folders.flatMap((folder) => names.map((each) => join(folder, each)));
  // The variable comes first and the usual places of applications last. A variable that names a
  // missing file is passed over, and the search goes on.
  return [process.env[variable], ...onPath, ...applications].find(
    (path) => path && existsSync(path),
  );
}

export async function installBrowser(name) {
  // Windows has no getuid, which makes this false there.
  const isRoot = process.getuid?.() === 0;
  const commands = isRoot && existsSync('/usr/bin/apt-get') ? [debian, playwright] : [playwright];
  for (const install of commands) {
    // A failure is printed and leaves no path, so the next way gets its turn. Only when none gives
    // a path does the error below follow.
    const path = await install(name).catch((error) => console.error(error.output ?? error.message));
    if (path) {
      return path;
    }
  }
  throw Object.assign(new Error('No browser could be installed.'), {
    advice: `Install ${name}, or name one: ${browsers[name].variable}=/path/to/${name} npm test`,
  });
}

async function debian(name) {
  await run('apt-get update -q');
  // The variable keeps the installation from stopping at a question.
  await run(`DEBIAN_FRONTEND=noninteractive apt-get install -y -q ${browsers[name].packages}`);
  return findBrowser(name);
}

async function playwright(name) {
  await run(`npx playwright install ${name}`);
  // Imported only here, so a mere search does not load Playwright.
  const browserTypes = await import('@playwright/test');
  return browserTypes[name].executablePath();
}
