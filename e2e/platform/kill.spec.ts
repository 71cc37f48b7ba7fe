/*
 * Kills browsers without warning and checks that what the platform had reported as written is
 * there when a new browser opens the same profile folder. Two further tests fill the quota and
 * damage the journal instead of relying on the moment of the kill. Each test has a fresh `profile`
 * and serves its own `site`, and the helpers read the latter. `openPage`, `openDatabase` and
 * `readSetting` load the page, so one of them has to run before a helper that uses `platform`.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from '@playwright/test';
import type { Platform } from '../../src/platform/platform.ts';
import { BrowserProcess } from './browser-process.ts';
import { servePlatformPage } from './platform-page.ts';
import type { PlatformPage } from './platform-page.ts';

declare const platform: Platform;

const ROUNDS = 10;
/**
 * The most writes of one round; the kill follows a randomly chosen one of them.
 */
const WRITES = 200;
/** The last changes of the settings before a kill may be lost, in milliseconds. */
const UNSAVED = 500;

let site: PlatformPage;
let profile: string;

test.beforeEach(async () => {
  profile = await mkdtemp(join(tmpdir(), 'killed-browser-'));
});

test.afterEach(async () => {
  site.close();
  // The retries are for errors such as EBUSY or ENOTEMPTY, which can come up while the processes
  // of a killed browser are still going away.
  await rm(profile, { recursive: true, force: true, maxRetries: 5 });
});

test('every reported write survives the death of the browser', async () => {
  test.setTimeout(120_000);
  // One server serves all rounds. Its port is part of the origin, so a second server would show
  // the browser an empty storage.
  site = await servePlatformPage('phone');
  const reported = new Set<string>();
  for (let round = 0; round < ROUNDS; round++) {
    const browser = await BrowserProcess.start(profile);
    try {
      await openDatabase(browser);
      // More rows than reported are allowed: a write may have reached the disk while its report
      // was lost in the kill. A reported row that is missing fails the test.
      expect(await readWrites(browser)).toEqual(expect.arrayContaining([...reported]));
      await writeUntilKilled(browser, round, reported);
    } finally {
      // The kill is the event under test, and at the same time the clean-up after a failure.
      await browser.kill();
    }
  }
  // Nothing after the last round would read its writes, so one more start checks them.
  const browser = await BrowserProcess.start(profile);
  try {
    await openDatabase(browser);
    expect(await readWrites(browser)).toEqual(expect.arrayContaining([...reported]));
    // Without any report the checks above would hold for an empty database too.
    expect(reported.size).toBeGreaterThan(0);
    console.log(`${reported.size} reported writes survived ${ROUNDS} kills`);
  } finally {
    await browser.kill();
  }
});

for (const build of ['web', 'phone'] as const) {
  test(`settings survive the death of the browser, ${build}`, async () => {
    test.setTimeout(120_000);
    site = await servePlatformPage(build);
    let written = 0;
    for (let round = 0; round < ROUNDS; round++) {
      const browser = await BrowserProcess.start(profile);
      try {
        // `written` is only a lower bound, since later changes may have been saved as well.
        expect(await readSetting(browser)).toBeGreaterThanOrEqual(written);
        written = await changeSettingsUntilKilled(browser);
      } finally {
        await browser.kill();
      }
    }
    // The number goes on from the stored one in each round, so it passes 10 only if the changes of
    // the rounds add up.
    expect(written).toBeGreaterThan(ROUNDS);
  });
}

test('a full disk keeps the setting that it took, and says so at the next', async () => {
  site = await servePlatformPage('phone');
  const roomy = await BrowserProcess.start(profile);
  await openPage(roomy);
  await expect.poll(() => getUsage(roomy)).toBeGreaterThan(4_000_000);
  // What one start takes up, over 4 MB, becomes the quota of the next browser, which leaves no
  // room for growth.
  const quotaSize = await getUsage(roomy);
  await roomy.kill();

  const full = await BrowserProcess.start(profile);
  const session = await full.page.context().newCDPSession(full.page);
  const origin = new URL(site.url).origin;
  // The quota has to be in place before the page is opened, so that the platform already starts
  // under it.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize });
  await openPage(full);
  await full.page.evaluate(() => platform.settings.set('first', 'x'.repeat(1_000_000)));
  // The failure to save `first` comes out of a later `set`, at a time that the test cannot know,
  // so it tries until the error arrives. The error becomes its name here, as the page can only
  // answer plain values.
  const setNext = () =>
    full.page.evaluate(() => {
      try {
        platform.settings.set('next', 'text');
        return 'taken';
      } catch (error) {
        return (error as Error).name;
      }
    });
  await expect.poll(setNext).toBe('QuotaExceededError');
  // The browser takes a moment to see that there is room.
  await full.page.waitForTimeout(3000);
  await full.kill();

  const later = await BrowserProcess.start(profile);
  await openPage(later);
  const length = await later.page.evaluate(() => platform.settings.get('first')?.length);
  await later.kill();
  // All million letters have to be there: the value that met the quota was neither dropped nor
  // cut.
  expect(length).toBe(1_000_000);
});

test('a damaged journal says so, and has only what was written last', async () => {
  site = await servePlatformPage('phone');
  const first = await BrowserProcess.start(profile);
  await openDatabase(first);
  await write(first, 'at rest');
  await first.page.waitForTimeout(1000);
  await write(first, 'out of sight');
  // Plays a tab that goes to the background: an own property hides the real `document.hidden`, and
  // the event is sent by hand.
  await first.page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // These three come after the page was hidden and are still only in the journal at the kill.
  // Emptying the journal therefore loses them, while the two earlier rows stay.
  for (const name of ['a', 'b', 'c']) {
    await write(first, name);
  }
  await first.kill();

  const second = await BrowserProcess.start(profile);
  await changeJournal(second, 'flip');
  await openPage(second);
  // `String` turns the error into text; the opening is expected to fail here, before any row is
  // read.
  const failure = await second.page.evaluate(() => platform.databases.open('killed').catch(String));
  expect(failure).toContain('disk image is malformed');
  await changeJournal(second, 'empty');
  await openDatabase(second);
  expect(await readWrites(second)).toEqual(['at rest', 'out of sight']);
  await second.kill();
});

async function write({ page }: BrowserProcess, name: string): Promise<void> {
  await page.evaluate(async (text) => {
    const database = await platform.databases.open('killed');
    await database.run('INSERT INTO visit (name) VALUES (?)', [text]);
  }, name);
}

/** From a page that does not run the platform. */
async function changeJournal({ page }: BrowserProcess, change: 'flip' | 'empty'): Promise<void> {
  // The script shown as plain text has the same origin, and so the same storage, but nothing of it
  // runs. Leaving the platform's page also ends its hold on the files.
  await page.goto(`${site.url}page.js`);
  const isDone = await page.evaluate(async (isFlip) => {
    let folder = await navigator.storage.getDirectory();
    for (const name of ['databases', 'killed', '.opaque']) {
      folder = await folder.getDirectoryHandle(name);
    }
    for await (const handle of folder.values() as AsyncIterable<FileSystemFileHandle>) {
      const bytes = new Uint8Array(await (await handle.getFile()).arrayBuffer());
      // What the engine calls a file stands before its content.
      const name = new TextDecoder().decode(bytes.subarray(0, 9));
      if (name === '/main-wal') {
        // Flips one bit, 200 bytes into the content that begins at 4096. For `empty` this has no
        // effect, as only the first 4096 bytes, with the name, are written back.
        bytes[4096 + 200] ^= 1;
        // A writable file starts out empty unless told to keep its data, so what is written here
        // is all that remains.
        const file = await handle.createWritable();
        await file.write(isFlip ? bytes : bytes.subarray(0, 4096));
        await file.close();
        return true;
      }
    }
    return false;
  }, change === 'flip');
  // Fails if no journal was found, as the test would otherwise go on with an undamaged database.
  expect(isDone).toBe(true);
}

/** How many bytes the page has on the disk. */
async function getUsage({ page }: BrowserProcess): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const { usage } = await session.send('Storage.getUsageAndQuota', {
    origin: new URL(site.url).origin,
  });
  return usage;
}

async function openPage({ page }: BrowserProcess): Promise<void> {
  await page.goto(site.url);
  await page.waitForFunction(() => 'platform' in globalThis);
}

async function readSetting(browser: BrowserProcess): Promise<number> {
  await openPage(browser);
  // A setting that was never written counts as 0, which suits the first round.
  return browser.page.evaluate(() => Number(platform.settings.get('number') ?? 0));
}

/** Answers the last number that has to be there. */
async function changeSettingsUntilKilled({ page }: BrowserProcess): Promise<number> {
  // Filled by `report`, which runs in the test's process, so the list and its times outlive the
  // browser.
  const changes: { number: number; time: number }[] = [];
  await page.exposeFunction('report', (number: number) =>
    changes.push({ number, time: Date.now() }),
  );
  await page.evaluate(() => {
    const { report } = globalThis as unknown as { report(number: number): void };
    setInterval(() => {
      const number = Number(platform.settings.get('number') ?? 0) + 1;
      platform.settings.set('number', String(number));
      report(number);
    }, 5);
  });
  // Waits between 500 and 1500 ms. The timer in the page goes on after this function has answered,
  // so the caller's kill falls between or into changes.
  await page.waitForTimeout(UNSAVED + Math.random() * 1000);
  // After 800 ms, for example, only changes from the first 300 ms count, because the later ones
  // may be lost.
  const saved = changes.findLast(({ time }) => time < Date.now() - UNSAVED);
  return saved?.number ?? 0;
}

async function openDatabase(browser: BrowserProcess): Promise<void> {
  await openPage(browser);
  const check = await browser.page.evaluate(async () => {
    const database = await platform.databases.open('killed');
    // Only the first start on a profile makes the table; later ones find it with its rows.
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
  // From 0 to 199, so the write that sets off the kill always exists.
  const lastWrite = Math.floor(Math.random() * WRITES);
  const moment = Promise.withResolvers<void>();
  await browser.page.exposeFunction('report', (name: string) => {
    reported.add(name);
    if (name === `${round}-${lastWrite}`) {
      // The delay of up to 3 ms lets the kill fall into one of the writes that follow, at any
      // stage of it.
      setTimeout(moment.resolve, Math.random() * 3);
    }
  });
  // If all writes are done before the moment has come, as can happen when the last one is chosen,
  // the race below still waits for it.
  const writing = browser.page.evaluate(
    async ([round, writes]) => {
      const { report } = globalThis as unknown as { report(name: string): Promise<void> };
      const database = await platform.databases.open('killed');
      for (let write = 0; write < writes; write++) {
        const name = `${round}-${write}`;
        // The round in the name keeps the primary key unique over all rounds. The content grows
        // from nothing to 7960 repeats, which for `3-199` is 39,800 characters, so kills meet
        // small and large writes.
        await database.run('INSERT INTO visit VALUES (?, ?)', [name, name.repeat(write * 40)]);
        // Called only after the database has answered, and not awaited, so that the next write
        // starts at once.
        void report(name);
      }
    },
    [round, WRITES],
  );
  // The writing itself dies with the browser; a failure before that fails the test.
  await Promise.race([moment.promise, writing.then(() => moment.promise)]);
}
