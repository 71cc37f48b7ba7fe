/*
 * Compares how the player synchronises pictures for the first time with a page that requests and
 * stores the same files by hand. One test project is served and filled with visits, then both ways
 * are timed in turn for each build, every time in a browser with a new profile. The two lists of
 * times go to the report, which compares their medians. The project must be filled before the
 * first measurement, as both sides read what was posted there.
 */
import { chromium } from '@playwright/test';
import type { Page } from '@playwright/test';
import { randomBytes } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { button, page as pageOf, piece, serveProject } from '../../e2e/player/test-project.ts';
import type { TestProject } from '../../e2e/player/test-project.ts';
import { findBrowser } from '../browser.mjs';
import { reportRatio } from './report.ts';

/**
 * The number is written out: 300 visits with 2 files each. It does not follow when VISITS or SIZES
 * change.
 */
export const FIRST_PICTURES = '600 files of a first synchronisation';
const VISITS = 300;
/** A phone sends them about so large, in bytes. */
const SIZES = { picture: 120_000, thumb: 12_000 };
/** How many times slower than this machine a phone is. */
const SLOWDOWN = 4;
/**
 * Compared with the ratio of the medians: 3000 ms against 1500 ms gives 2.0, which still reaches
 * the goal.
 */
const GOAL = 2;

/** Fetches pictures with their thumbnails for the first time, beside a page that does nothing else. */
export async function measureFirstPictures(rounds: number): Promise<void> {
  const project = await serveVisits();
  for (const build of ['web', 'phone'] as const) {
    const times = { player: [] as number[], plain: [] as number[] };
    for (let round = 0; round < rounds; round++) {
      // Playwright sends the function to the browser as text, so the address of the back end has
      // to be handed over as an argument.
      times.plain.push(
        await measure(project[build], (page) => page.evaluate(fetchPlainly, project.peers)),
      );
      times.player.push(await measure(project[build], synchronise));
    }
    reportRatio(`${FIRST_PICTURES}, ${build}`, times.player, times.plain, GOAL, 'plain requests');
  }
  await project.close();
}

async function serveVisits(): Promise<TestProject> {
  const visits = { name: 'visit', pullSuffix: 'visit/documents', downloadPicturesAndThumbs: true };
  const exchange = piece('Synchronization', { tables: [piece('SyncTable', visits)] });
  const toast = piece('DisplayToast', { text: 'All is here', queueOrder: 1 });
  const project = await serveProject([pageOf('home', [button('Fetch', exchange, toast)])]);
  for (let visit = 0; visit < VISITS; visit++) {
    const body = new FormData();
    body.append('work', `Visit ${visit}`);
    // The keys become part of the field and file names, such as photos_0_picture with picture.jpg.
    // Random bytes can't be compressed on the way, so a visit really carries 132,000 bytes and 300
    // visits about 39.6 MB.
    for (const [part, size] of Object.entries(SIZES)) {
      body.append(`photos_0_${part}`, new Blob([randomBytes(size)]), `${part}.jpg`);
    }
    await fetch(`${project.peers}/back-end/maintenance01/visit`, { method: 'POST', body });
  }
  return project;
}

/** In a window of an ordinary user: private ones keep nothing on the disk. Answers milliseconds. */
async function measure(address: string, work: (page: Page) => Promise<unknown>): Promise<number> {
  // A new folder for each measurement leaves no files or cache of the round before, so each one is
  // a first time.
  const profile = await mkdtemp(join(tmpdir(), 'bench-'));
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(),
  });
  const page = await context.newPage();
  await page.goto(address);
  await page.getByText('Fetch').waitFor();
  // This pause, the loading of the page and the change of speed all come before the clock starts,
  // so only the work itself is counted, at a quarter of the speed.
  await page.waitForTimeout(2000);
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  const start = performance.now();
  await work(page);
  const time = performance.now() - start;
  await context.close();
  // Only after the browser is closed, since it uses this folder while it runs.
  await rm(profile, { recursive: true });
  return time;
}

/**
 * The text of the toast marks the end. When it does not appear within two minutes, the wait throws
 * and the benchmark stops.
 */
async function synchronise(page: Page): Promise<void> {
  await page.getByText('Fetch').click();
  await page.getByText('All is here').waitFor({ timeout: 120_000 });
}

/** Runs in the browser: six requests at a time, and one durable transaction for all that came meanwhile. */
async function fetchPlainly(peers: string): Promise<void> {
  const answer = await fetch(`${peers}/back-end/maintenance01/visit/documents`);
  const { documents } = (await answer.json()) as { documents: { photos: object[] }[] };
  // Flattens each photo to the addresses in it: one photo with a picture and a thumbnail gives two
  // names.
  const names = documents.flatMap(({ photos }) =>
    photos.flatMap((photo) => Object.values(photo)),
  ) as string[];
  const database = await new Promise<IDBDatabase>((resolve) => {
    const opening = indexedDB.open('plain');
    // A new profile has no such database yet, so this runs before the success event. The store has
    // no key path, which is why each put names its key.
    opening.onupgradeneeded = () => opening.result.createObjectStore('files');
    opening.onsuccess = () => resolve(opening.result);
  });
  let waiting: [string, Blob][] = [];
  let isFetching = true;
  // With credentials, the browser asks first whether it may send them.
  const headers = { Authorization: 'Basic YW5uOnNlY3JldA==' };
  // The loops share one list. Nothing can come between taking a name and removing it, so no two of
  // them request the same one.
  const fetchAll = async () => {
    for (let name = names.pop(); name; name = names.pop()) {
      waiting.push([name, await (await fetch(name, { headers })).blob()]);
    }
  };
  const store = async () => {
    while (isFetching || waiting.length > 0) {
      const files = waiting;
      waiting = [];
      await new Promise((resolve) => {
        const transaction = database.transaction('files', 'readwrite', { durability: 'strict' });
        files.forEach(([name, content]) => transaction.objectStore('files').put(content, name));
        transaction.oncomplete = resolve;
      });
    }
  };
  const storing = store();
  await Promise.all(Array.from({ length: 6 }, fetchAll));
  // Ends the loop of the store, which otherwise goes on with empty transactions and would keep the
  // next line waiting forever.
  isFetching = false;
  await storing;
}
