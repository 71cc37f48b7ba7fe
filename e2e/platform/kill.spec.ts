import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from '@playwright/test';
import type { Platform } from '../../src/platform/platform.ts';
import { BrowserProcess } from './browser-process.ts';
import { servePlatformPage, type PlatformPage } from './platform-page.ts';

declare const platform: Platform;

const ROUNDS = 10;
const WRITES = 200;

let site: PlatformPage;
let profile: string;

test.beforeEach(async () => {
  site = await servePlatformPage('phone');
  profile = await mkdtemp(join(tmpdir(), 'killed-browser-'));
});

test.afterEach(async () => {
  site.close();
  await rm(profile, { recursive: true, force: true, maxRetries: 5 });
});

test('every reported write survives the death of the browser', async () => {
  test.setTimeout(120_000);
  const reported = new Set<string>();
  for (let round = 0; round < ROUNDS; round++) {
    const browser = await BrowserProcess.start(profile);
    try {
      await openDatabase(browser);
      expect(await readWrites(browser)).toEqual(expect.arrayContaining([...reported]));
      await writeUntilKilled(browser, round, reported);
    } finally {
      await browser.kill();
    }
  }
  const browser = await BrowserProcess.start(profile);
  try {
    await openDatabase(browser);
    expect(await readWrites(browser)).toEqual(expect.arrayContaining([...reported]));
    expect(reported.size).toBeGreaterThan(0);
    console.log(`${reported.size} reported writes survived ${ROUNDS} kills`);
  } finally {
    await browser.kill();
  }
});

async function openDatabase({ page }: BrowserProcess): Promise<void> {
  await page.goto(site.url);
  await page.waitForFunction(() => 'platform' in globalThis);
  const check = await page.evaluate(async () => {
    const database = await platform.databases.open('killed');
    await database.run('CREATE TABLE IF NOT EXISTS visit (name TEXT PRIMARY KEY, content TEXT)');
    return database.select('PRAGMA integrity_check');
  });
  expect(check).toEqual([{ integrity_check: 'ok' }]);
}

function readWrites({ page }: BrowserProcess): Promise<unknown[]> {
  return page.evaluate(async () => {
    const database = await platform.databases.open('killed');
    return (await database.select('SELECT name FROM visit')).map(({ name }) => name);
  });
}

async function writeUntilKilled(
  browser: BrowserProcess,
  round: number,
  reported: Set<string>,
): Promise<void> {
  const lastWrite = Math.floor(Math.random() * WRITES);
  const moment = Promise.withResolvers<void>();
  await browser.page.exposeFunction('report', (name: string) => {
    reported.add(name);
    if (name === `${round}-${lastWrite}`) {
      setTimeout(moment.resolve, Math.random() * 3);
    }
  });
  const writing = browser.page.evaluate(
    async ([round, writes]) => {
      const { report } = globalThis as unknown as { report(name: string): Promise<void> };
      const database = await platform.databases.open('killed');
      for (let write = 0; write < writes; write++) {
        const name = `${round}-${write}`;
        await database.run('INSERT INTO visit VALUES (?, ?)', [name, name.repeat(write * 40)]);
        void report(name);
      }
    },
    [round, WRITES],
  );
  // The writing itself dies with the browser; a failure before that fails the test.
  await Promise.race([moment.promise, writing.then(() => moment.promise)]);
}
