import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { run } from './steps.mjs';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];
const applications = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
];

/** The path of a Chromium or Chrome on this machine, or undefined. CHROMIUM names another one. */
export function findBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = folders.flatMap((folder) => names.map((name) => join(folder, name)));
  return [process.env.CHROMIUM, ...onPath, ...applications].find(
    (path) => path && existsSync(path),
  );
}

export async function installBrowser() {
  const isRoot = process.getuid?.() === 0;
  const commands = isRoot && existsSync('/usr/bin/apt-get') ? [debian, playwright] : [playwright];
  for (const install of commands) {
    const path = await install().catch((error) => console.error(error.output ?? error.message));
    if (path) {
      return path;
    }
  }
  throw Object.assign(new Error('No browser could be installed.'), {
    advice: 'Install Chromium or Chrome, or name one: CHROMIUM=/path/to/chrome npm test',
  });
}

async function debian() {
  await run('apt-get update -q');
  await run('DEBIAN_FRONTEND=noninteractive apt-get install -y -q chromium fonts-liberation');
  return findBrowser();
}

async function playwright() {
  await run('npx playwright install chromium');
  const { chromium } = await import('@playwright/test');
  return chromium.executablePath();
}
