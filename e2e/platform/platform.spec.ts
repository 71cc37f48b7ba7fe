/*
 * Runs the platform in real pages, in the web build and in the phone build, and checks what it
 * keeps, what it encrypts and how it acts when storage fails or a second tab is open. Each group
 * of tests shares one server, but Playwright gives each test a browser context of its own, so
 * storage starts out empty. Scripts passed to `evaluate` run in the page and see only its globals
 * and their arguments. Loading the page again stands for a restart, as it ends the running
 * platform but keeps the disk.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import type { Platform } from '../../src/platform/platform.ts';
import { servePlatformPage } from './platform-page.ts';
import type { PlatformPage } from './platform-page.ts';

declare const platform: Platform;

const OPEN_ELSEWHERE =
  'This application is already open in another tab. Close that tab to go on here.';

/**
 * Returns only after the platform has started. A tab that is expected to wait at its start must be
 * loaded with `goto` alone, or this would hang.
 */
async function open(page: Page, { url }: PlatformPage): Promise<void> {
  await page.goto(url);
  await page.waitForFunction(() => 'platform' in globalThis);
}

/** What lies encrypted on the disk, and whether a script can read the key out. */
function readSealed(page: Page): Promise<{ texts: string[]; isReadable?: boolean }> {
  return page.evaluate(async () => {
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const disk = await answer(indexedDB.open('platform'));
    // A transaction ends by itself once no request is pending, so nothing but its own requests may
    // be awaited until both stores are read.
    const transaction = disk.transaction(['secrets', 'device']);
    const secrets = await answer(transaction.objectStore('secrets').getAll());
    const key: CryptoKey = await answer(transaction.objectStore('device').get('secretsKey'));
    disk.close();
    // Decoding the bytes as text would bring a value to light that was stored as it is.
    const texts = secrets.map(({ content }) => new TextDecoder().decode(content));
    // Without a key the answer is undefined, so a test that expects `false` also demands that the
    // key exists.
    return { texts, isReadable: key?.extractable };
  });
}

test.describe('in a browser', () => {
  let site: PlatformPage;
  test.beforeAll(async () => (site = await servePlatformPage('web')));
  test.afterAll(() => site.close());

  test('tokens are kept over a reload, encrypted; other secrets are forgotten', async ({
    page,
  }) => {
    await open(page, site);
    await page.evaluate(() => {
      platform.tokens.set('user', 'secret text');
      platform.secureStore.set('user', 'password');
    });
    // The values reach the disk some time after `set`, hence the polling. Two were set, but only
    // the token may be stored.
    await expect.poll(async () => (await readSealed(page)).texts.length).toBe(1);
    const { texts, isReadable } = await readSealed(page);
    expect(texts[0]).not.toContain('secret');
    expect(isReadable).toBe(false);
    await open(page, site);
    const kept = await page.evaluate(() => [
      platform.tokens.get('user'),
      platform.secureStore.get('user'),
    ]);
    expect(kept).toEqual(['secret text', null]);
  });

  test('a second tab waits for the database and takes over when the first closes', async ({
    page,
    context,
  }) => {
    const second = await context.newPage();
    await open(second, site);
    // The order of loading does not matter in this build: both tabs start, and the first to open
    // the database holds it. The name with a slash, a space and an umlaut checks that it need not
    // be a valid file name.
    await open(page, site);
    await page.evaluate(async () => {
      const database = await platform.databases.open('shop/ä user');
      await database.run("CREATE TABLE visit AS SELECT 'first tab' AS name");
    });

    // The waiting tab can tell that the database exists without opening it.
    expect(await second.evaluate(() => platform.databases.exists('shop/ä user'))).toBe(true);
    // Not awaited here, because it cannot finish before the first tab is closed.
    const reading = second.evaluate(async () =>
      (await platform.databases.open('shop/ä user')).select('SELECT name FROM visit'),
    );
    await expect(second.getByText(OPEN_ELSEWHERE)).toBeVisible();
    await page.close();
    expect(await reading).toEqual([{ name: 'first tab' }]);
    await expect(second.getByText(OPEN_ELSEWHERE)).toBeHidden();
  });

  test('starts without databases where the browser keeps none', async ({ page }) => {
    // Hands the same files out under a plain http address that is not localhost. The browser does
    // not count that as a secure context and offers no file storage there.
    await page.route('http://shop.test/**', async (route) => {
      const { pathname } = new URL(route.request().url());
      await route.fulfill({
        response: await route.fetch({ url: new URL(pathname, site.url).href }),
      });
    });
    // The start itself has to succeed; only the opening of a database fails.
    await open(page, { ...site, url: 'http://shop.test/' });
    const opening = page.evaluate(() => platform.databases.open('shop'));
    await expect(opening).rejects.toThrow('needs_https');
  });

  test('a removed database is gone at once, and empty when it is made again', async ({ page }) => {
    await open(page, site);
    const answers = await page.evaluate(async () => {
      const { databases } = platform;
      await (await databases.open('old')).run('CREATE TABLE visit (name)');
      // Not awaited, so that the next two calls come while the removal is still under way.
      const removal = databases.remove('old');
      const existed = databases.exists('old');
      const again = await databases.open('old');
      await removal;
      return {
        existed,
        exists: databases.exists('old'),
        tables: await again.select('SELECT * FROM sqlite_schema'),
      };
    });
    // The name is free at once, and the new database has none of the old tables, even though it
    // was asked for before the removal had ended.
    expect(answers).toEqual({ existed: false, exists: true, tables: [] });
  });

  test('a transaction holds no statement of another caller', async ({ page }) => {
    await open(page, site);
    const kept = await page.evaluate(async () => {
      const insert = (caller: string) => ({
        sql: 'INSERT INTO visit VALUES (?)',
        parameters: [caller],
      });
      // There is no such table, so the transaction fails at its third statement and has to take
      // back both rows before it.
      const failing = { sql: 'INSERT INTO none VALUES (1)' };
      // Each caller has the database opened by itself, and all write in the same turn.
      const callers = Array.from({ length: 60 }, async (_, number) => {
        const database = await platform.databases.open('shared');
        await database.run('CREATE TABLE IF NOT EXISTS visit (caller)');
        const single = insert(`single ${number}`);
        // The first of the three is meant to fail, so `Promise.all` would give up here.
        await Promise.allSettled([
          database.transaction([insert('undone'), insert('undone'), failing]),
          database.run(single.sql, single.parameters),
          database.transaction([insert(`pair ${number}`), insert(`pair ${number}`)]),
        ]);
      });
      await Promise.all(callers);
      const database = await platform.databases.open('shared');
      // Cutting digits and spaces off the end turns `pair 17` into `pair`, so the rows are counted
      // by kind.
      return database.select(
        "SELECT rtrim(caller, ' 0123456789') AS kind, COUNT(*) AS rows FROM visit GROUP BY kind",
      );
    });
    // 60 callers make 60 single rows and 120 in pairs. A single row caught in a transaction that
    // was taken back would be missing, and a row left by one would show up as a third kind,
    // `undone`.
    expect(kept).toEqual([
      { kind: 'pair', rows: 120 },
      { kind: 'single', rows: 60 },
    ]);
  });

  test('an opening that failed can be tried again', async ({ page }) => {
    const openDatabase = () =>
      page.evaluate(() =>
        platform.databases.open('later').then(
          () => 'open',
          () => 'failed',
        ),
      );
    await open(page, site);
    // First the engine and then its worker cannot be loaded. The page is not loaded again in
    // between, so the same platform has to get over both failures.
    for (const file of ['**/sqlite3.wasm', '**/sqlite.worker']) {
      await page.context().route(file, (route) => route.abort());
      expect(await openDatabase()).toBe('failed');
      await page.context().unroute(file);
    }
    expect(await openDatabase()).toBe('open');
  });

  test('a damaged database says so and can be removed', async ({ page }) => {
    await open(page, site);
    await page.evaluate(async () => {
      await (await platform.databases.open('damaged')).run('CREATE TABLE visit (name)');
    });
    // Loads the page anew, so that the database is closed while its files are overwritten.
    await open(page, site);
    const answers = await page.evaluate(async () => {
      let folder = await navigator.storage.getDirectory();
      for (const name of ['databases', 'damaged', '.opaque']) {
        folder = await folder.getDirectoryHandle(name);
      }
      for await (const file of folder.values() as AsyncIterable<FileSystemFileHandle>) {
        // Keeping the data leaves the first 4096 bytes of each file as they were; only what
        // follows is overwritten.
        const writable = await file.createWritable({ keepExistingData: true });
        await writable.write({ type: 'write', position: 4096, data: 'x'.repeat(100_000) });
        await writable.close();
      }
      const { databases } = platform;
      // Both outcomes become text, so an opening that succeeds by mistake shows up in the
      // comparison as `open`.
      const failure = await databases.open('damaged').then(() => 'open', String);
      await databases.remove('damaged');
      // After the removal the same name has to give a working, empty database.
      const tables = await (await databases.open('damaged')).select('SELECT * FROM sqlite_schema');
      return { failure, tables };
    });
    expect(answers).toEqual({ failure: expect.stringContaining('not a database'), tables: [] });
  });

  test('writes fail, and do not go nowhere, after the browser deleted all data', async ({
    page,
  }) => {
    await open(page, site);
    const write = () =>
      page.evaluate(async () => {
        const database = await platform.databases.open('deleted');
        return database.run("INSERT INTO visit VALUES ('Ada')").then(() => 'written', String);
      });
    await page.evaluate(async () => {
      await (await platform.databases.open('deleted')).run('CREATE TABLE visit (name)');
    });
    expect(await write()).toBe('written');
    const session = await page.context().newCDPSession(page);
    const { origin } = new URL(site.url);
    // Deletes the storage past the platform, while its page stays open.
    await session.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
    // The table went with the data, so the insert must fail instead of being reported as written.
    expect(await write()).toContain('no such table');
  });

  test('a write that finds no room says so and leaves the database usable', async ({ page }) => {
    await open(page, site);
    const session = await page.context().newCDPSession(page);
    const origin = new URL(site.url).origin;
    const write = (bytes: number) =>
      page.evaluate(async (length) => {
        const database = await platform.databases.open('full');
        await database.run('CREATE TABLE IF NOT EXISTS visit (content)');
        return database.run('INSERT INTO visit VALUES (?)', ['x'.repeat(length)]).then(
          () => 'written',
          (error: Error) => error.message,
        );
      }, bytes);
    // Makes the table and proves that writing works before the room is taken away.
    expect(await write(10)).toBe('written');
    await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1_000_000 });
    expect(await write(5_000_000)).toContain('The disk is full');
    // Without a size the override is lifted, and the browser's own quota holds again.
    await session.send('Storage.overrideQuotaForOrigin', { origin });
    // The page was not loaded again, so the platform that met the full disk has to go on working.
    expect(await write(10)).toBe('written');
  });
});

test.describe('on the phone', () => {
  let site: PlatformPage;
  test.beforeAll(async () => (site = await servePlatformPage('phone')));
  test.afterAll(() => site.close());

  test('settings, secure values, tokens, files and databases survive a restart', async ({
    page,
  }) => {
    await open(page, site);
    const written = await page.evaluate(async () => {
      const { databases, files, secureStore, settings, tokens } = platform;
      // One setting is removed and one is written twice, so the restart must bring back neither
      // the removed key nor the older value.
      settings.set('removed', 'text');
      settings.set('kept', 'first');
      settings.set('kept', 'text');
      settings.remove('removed');
      secureStore.set('token', 'secret text');
      tokens.set('user', 'token text');
      await files.write('MEDIA_shop/a.txt', new Blob(['content'], { type: 'text/plain' }));
      await files.rename('MEDIA_shop/a.txt', 'MEDIA_shop/b.txt');
      await databases.open('shop');
      // Read back in the same run, before the restart shows what reached the disk.
      return [settings.get('kept'), secureStore.get('token')];
    });
    expect(written).toEqual(['text', 'secret text']);
    await open(page, site);
    const read = await page.evaluate(async () => {
      const { databases, files, secureStore, settings, tokens } = platform;
      const address = await files.url('MEDIA_shop/b.txt');
      // Reads all names and keys, not just the expected ones, so that leftovers such as the file's
      // old name would be noticed.
      return {
        settings: settings.keys().map((key) => [key, settings.get(key)]),
        secrets: secureStore.keys().map((key) => secureStore.get(key)),
        tokens: tokens.keys().map((key) => [key, tokens.get(key)]),
        files: files.names(),
        content: await (await fetch(address ?? '')).text(),
        databases: databases.names(),
      };
    });
    expect(read).toEqual({
      settings: [['kept', 'text']],
      secrets: ['secret text'],
      tokens: [['user', 'token text']],
      files: ['MEDIA_shop/b.txt'],
      content: 'content',
      databases: ['shop'],
    });
  });

  test('settings are kept even when the page is left in the same moment', async ({ page }) => {
    await open(page, site);
    for (let time = 0; time < 10; time++) {
      // The wait begins before the reload, as the event could otherwise pass unnoticed.
      const leaving = page.waitForEvent('load');
      await page.evaluate((key) => {
        // Nothing lies between the change and the reload, so the platform has to save while the
        // page is already going.
        platform.settings.set(key, 'text');
        location.reload();
      }, `key ${time}`);
      await leaving;
      await page.waitForFunction(() => 'platform' in globalThis);
    }
    // Each round used its own key, so one lost change would leave fewer than ten.
    expect(await page.evaluate(() => platform.settings.keys())).toHaveLength(10);
  });

  test('secure values lie encrypted on the disk, under a key that no script can read', async ({
    page,
  }) => {
    await open(page, site);
    await page.evaluate(() => platform.secureStore.set('token', 'secret text'));
    // In this build secure values are stored on the disk, where the web build forgets them.
    await expect.poll(async () => (await readSealed(page)).texts.length).toBe(1);
    const { texts, isReadable } = await readSealed(page);
    expect(texts[0]).not.toContain('secret');
    expect(isReadable).toBe(false);
  });

  test('the way back of the browser is the back button, and leaves when nobody keeps it', async ({
    page,
  }) => {
    await open(page, site);
    await page.evaluate(() => {
      // Adds an entry to the history, so that going back stays within the page and does not load
      // another.
      history.pushState(null, '', '/shown-page');
      const presses: string[] = [];
      const listening = platform.device.backPress.subscribe((press) => {
        press.preventDefault();
        presses.push(location.pathname);
        // After the second press nobody listens any more, so the third one below is free to leave.
        if (presses.length === 2) {
          listening.unsubscribe();
        }
      });
      Object.assign(globalThis, { presses });
    });
    for (const count of [1, 2]) {
      await page.evaluate(() => history.back());
      await page.waitForFunction(
        (length) => (globalThis as unknown as { presses: string[] }).presses.length === length,
        count,
      );
    }
    // The address was `/shown-page` at both presses: a press that is kept must not change what the
    // page shows.
    expect(
      await page.evaluate(() => (globalThis as unknown as { presses: string[] }).presses),
    ).toEqual(['/shown-page', '/shown-page']);
    // The tab was at `about:blank` before the first load. Leaving may also close it, which makes
    // the wait fail, so both ends are accepted.
    const leaving = page.waitForURL('about:blank').catch(() => page.isClosed());
    await page.evaluate(() => history.back());
    await leaving;
    expect(page.isClosed() || page.url() === 'about:blank').toBe(true);
  });

  for (const { system, userAgent } of [
    { system: 'Android', userAgent: 'Mozilla/5.0 (Android 15; Mobile; rv:140.0) Firefox/140.0' },
    { system: 'iOS', userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X)' },
  ]) {
    test(`knows ${system} in a browser that does not tell facts`, async ({ browser }) => {
      const page = await browser.newPage({ userAgent });
      // Runs before the scripts of the page, so the platform finds no `userAgentData` and has only
      // the text of the user agent to go by.
      await page.addInitScript(() =>
        Object.defineProperty(navigator, 'userAgentData', { value: undefined }),
      );
      await open(page, site);
      expect(await page.evaluate(() => platform.device.description.os)).toBe(system);
      await page.close();
    });
  }

  test('a second tab waits until the first one is closed', async ({ page, context }) => {
    await open(page, site);
    const second = await context.newPage();
    // Only loaded, without waiting for `platform`: in this build the second tab is held up at its
    // start, not when it opens a database.
    await second.goto(site.url);
    await expect(second.getByText(OPEN_ELSEWHERE)).toBeVisible();
    await page.evaluate(() => platform.settings.set('last', 'written by the first'));
    await page.close();
    await second.waitForFunction(() => 'platform' in globalThis);
    // The setting was written while the second tab was already waiting, so it must read the disk
    // only after it has taken over.
    expect(await second.evaluate(() => platform.settings.get('last'))).toBe('written by the first');
  });
});
