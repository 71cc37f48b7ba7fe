/*
 * Serves a temporary copy of the phone build and checks which build a browser starts with, online,
 * offline and after updates that broke off. The site records each request and can cut or fail it,
 * as the shared functions `isCut` and `hasFailed` decide. `publishNewer` adds a script that marks
 * the document, and `start` reads that mark to tell "newer" from "first". The tests install the
 * first build, publish, start once to set off the update, wait for it and then start again to see
 * the result.
 */
import { devices, expect, test } from '@playwright/test';
import type { BrowserContext } from '@playwright/test';
import type { FastifyInstance } from 'fastify';
import { createHash } from 'node:crypto';
import { cp, mkdtemp, readFile, rm, truncate, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createSite } from '../../peers/site.ts';
import { listFiles, writePhoneWorker } from '../../scripts/phone-worker.ts';
import { isApplicationKept, serveProject } from './test-project.ts';
import type { TestProject } from './test-project.ts';

test.use({ ...devices['Pixel 7'], locale: 'en-US' });

/**
 * The build has to exist before these tests run, since they only copy it.
 */
const build = join(import.meta.dirname, '../../dist/phone');
/** A file that the newer build adds, and shows by. */
const ADDED = 'added.js';
const WORKER = 'ngsw-worker.js';

let project: TestProject;
/** What the phone's site holds. */
let folder: string;
let site: FastifyInstance;
let address: string;
/** Whether the connection breaks when a phone asks for this address. */
let isCut: (url: string) => boolean;
let hasFailed: (url: string) => boolean;
/** What phones asked for. */
let requests: string[];

test.beforeEach(async () => {
  project = await serveProject();
  folder = await mkdtemp(join(tmpdir(), 'site-'));
  // The tests add, shorten and delete files of the site, so each works on a copy of its own.
  await cp(build, folder, { recursive: true });
  site = await createSite(folder, Number(new URL(project.peers).port));
  // The address is noted before the request is cut or failed, so `waitForUpdate` also sees
  // requests that got no answer.
  site.addHook('onRequest', async ({ url, raw }, reply) => {
    requests.push(url);
    if (isCut(url)) {
      // Breaking the socket is a network error for the browser, unlike the status 500 below, which
      // is an answer.
      raw.socket.destroy();
    } else if (hasFailed(url)) {
      await reply.status(500).send();
    }
  });
  const { port } = new URL(await site.listen({ host: 'localhost', port: 0 }));
  project.ports.push(Number(port));
  // Browsers allow service workers without HTTPS on localhost, which the tests depend on.
  address = `http://localhost:${port}/`;
  // Sets the functions and the list that the hook uses, so it has to run before a browser asks for
  // anything.
  recover();
});

test.afterEach(async () => {
  // Connections that browsers keep open would otherwise hold up the closing of the server.
  site.server.closeAllConnections();
  await Promise.all([site.close(), project.close()]);
  await rm(folder, { recursive: true });
});

function recover(): void {
  isCut = hasFailed = () => false;
  requests = [];
}

/**
 * Can be called again after a spoiled attempt: it writes the added script anew and takes the page
 * from the untouched build, so the script tag is never inserted twice. The worker is written last,
 * when the files it has to cover are in place.
 */
async function publishNewer(): Promise<void> {
  await writeFile(join(folder, ADDED), 'document.documentElement.dataset.build = "newer";');
  const page = await readFile(join(build, 'index.html'), 'utf8');
  const script = `<script src="${ADDED}"></script>`;
  await writeFile(join(folder, 'index.html'), page.replace('<body>', `<body>${script}`));
  await writePhoneWorker(folder);
}

/** Opens the application after it was closed, and answers which build runs. */
async function start(context: BrowserContext): Promise<string> {
  const opened = await context.newPage();
  // A newer worker that waits takes over only when no page uses the old one. The new page is still
  // blank here, so closing the others before it loads the address makes this a true restart.
  await Promise.all(context.pages().map((page) => page === opened || page.close()));
  await opened.goto(address);
  await expect(opened.getByText('Oven, yearly check')).toBeVisible();
  return opened.evaluate(() => document.documentElement.dataset['build'] ?? 'first');
}

/**
 * The connection stays cut afterwards, until `recover` is called.
 */
async function startOffline(context: BrowserContext): Promise<string> {
  isCut = () => true;
  return start(context);
}

/** Ends what stands between the application and the network, as phones do after a while. */
async function endWorkers(context: BrowserContext): Promise<void> {
  // Stopping the workers drops what they hold in memory, so the next start has to manage with what
  // is stored. The session needs a Chromium browser.
  const session = await context.newCDPSession(context.pages()[0]);
  await session.send('ServiceWorker.enable');
  await session.send('ServiceWorker.stopAllWorkers');
}

/** Waits until the phone has asked for something, and is done with it. */
async function waitForUpdate(context: BrowserContext, file: string): Promise<void> {
  // The list reaches back to the last time it was emptied, so the file must have been asked for
  // since then. The entry has to match whole, without a query.
  await expect.poll(() => requests).toContain(`/${file}`);
  // Runs in the page. No worker installing or waiting means that the update either took over or
  // was given up; the caller finds out which by starting again.
  const isUpdating = async () => {
    const registration = await navigator.serviceWorker.getRegistration();
    return Boolean(registration?.installing ?? registration?.waiting);
  };
  await expect.poll(() => context.pages()[0].evaluate(isUpdating)).toBe(false);
}

/** Waits until the browser has kept the first build. */
async function install(context: BrowserContext): Promise<void> {
  await start(context);
  await expect.poll(() => context.pages()[0].evaluate(isApplicationKept)).toBe(true);
}

/**
 * Each entry spoils one update in its own way. Cutting the script to 20 bytes leaves
 * "document.documentEle", which is still served as a success but is not the file that was
 * published. Without a worker file the browser never gets as far as the added script, so there the
 * wait is for the worker itself.
 */
const breakOffs = [
  { fault: 'the network goes', spoil: () => (isCut = (url) => url.endsWith(ADDED)) },
  { fault: 'a file is missing', spoil: () => rm(join(folder, ADDED)) },
  { fault: 'a file is cut off', spoil: () => truncate(join(folder, ADDED), 20) },
  { fault: 'the server fails', spoil: () => (hasFailed = (url) => url.endsWith(ADDED)) },
  { fault: 'the site is copied anew', spoil: () => rm(join(folder, WORKER)), asked: WORKER },
];

test('the last build starts without a network, however an update broke off', async ({
  context,
}) => {
  await install(context);
  for (const { fault, spoil, asked = ADDED } of breakOffs) {
    await test.step(fault, async () => {
      // The order matters: `recover` would undo a cut set by `spoil`, and publishing would write a
      // removed or shortened file again.
      recover();
      await publishNewer();
      await spoil();
      expect(await start(context)).toBe('first');
      await waitForUpdate(context, asked);
      expect(await startOffline(context)).toBe('first');
    });
  }
  await endWorkers(context);
  expect(await startOffline(context)).toBe('first');

  // Without this last, undisturbed update, the steps above would also pass if updates never
  // arrived at all.
  recover();
  await publishNewer();
  await start(context);
  await waitForUpdate(context, ADDED);
  expect(await startOffline(context)).toBe('newer');
});

test('an open page goes on with its build while a newer one arrives', async ({ context }) => {
  // This file belongs to the first build only. Once it is gone from the site, an open page can get
  // it only from what the browser has kept.
  const part = 'part-of-the-first.js';
  await writeFile(join(folder, part), '');
  await writePhoneWorker(folder);
  await install(context);
  await rm(join(folder, part));
  await publishNewer();
  await start(context);
  await waitForUpdate(context, ADDED);
  const isThere = () => context.pages()[0].evaluate(async (file) => (await fetch(file)).ok, part);
  expect(await isThere()).toBe(true);

  expect(await start(context)).toBe('newer');
  // Polled, because the old build's files may be cleared only after the newer page shows.
  await expect.poll(isThere).toBe(false);
});

/** Has the site keep itself on phones with the worker of Angular, as it did at first. */
async function publishForAngular(): Promise<void> {
  // The list covers the site's files except those whose names begin with environment or ngsw.
  // Angular's worker compares each file with its SHA-1 hash, so the hashes are taken from the very
  // files that are served.
  const names = (await listFiles(folder)).filter((file) => !/^(environment|ngsw)/.test(file));
  const hashes = names.map(async (file) => {
    const content = await readFile(join(folder, file));
    return [`/${file}`, createHash('sha1').update(content).digest('hex')];
  });
  const hashTable = Object.fromEntries(await Promise.all(hashes));
  const files = {
    name: 'all',
    installMode: 'prefetch',
    urls: Object.keys(hashTable),
    patterns: [],
  };
  const list = {
    configVersion: 1,
    index: '/index.html',
    assetGroups: [files],
    navigationUrls: [{ positive: true, regex: '.*' }],
    hashTable,
  };
  await writeFile(join(folder, 'ngsw.json'), JSON.stringify(list));
  const worker = createRequire(import.meta.url).resolve('@angular/service-worker/ngsw-worker.js');
  await cp(worker, join(folder, WORKER));
}

test('a phone with the worker of older builds goes over to this one', async ({ context }) => {
  await publishForAngular();
  await install(context);
  // It is there before it has kept the application.
  const countKept = async () => {
    const names = await caches.keys();
    const [name] = names.filter((each) => each.endsWith('all:cache'));
    return name ? (await (await caches.open(name)).keys()).length : 0;
  };
  // Has to equal the number of files that `publishForAngular` lists, so it changes when the build
  // gains or loses a file that is left out there.
  const count = (await listFiles(build)).length - 3;
  await expect.poll(() => context.pages()[0].evaluate(countKept)).toBe(count);

  await publishNewer();
  isCut = (url) => url.endsWith(ADDED);
  requests = [];
  await start(context);
  // Shows that the old worker looked for an update. The addresses are joined because this one may
  // carry a query, which a comparison of whole entries would miss.
  await expect.poll(() => requests.join()).toContain('ngsw.json');
  expect(await startOffline(context)).toBe('first');

  recover();
  await start(context);
  await waitForUpdate(context, ADDED);
  expect(await startOffline(context)).toBe('newer');
});
