// Measures how long the built web player takes to show many elements, beside DOM written by hand that
// does the same in the same browser. The ratio counts, not the times. Give it the folder of a build,
// or none for dist/web.
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { chromium } from '@playwright/test';
import type { Page } from '@playwright/test';
import { createPeers } from '../peers/server.ts';
import { createSite } from '../peers/site.ts';
import { findBrowser } from './browser.mjs';

const MOST_TIMES_DOM = 3;
const MOST_TAP_TIME = 20;
const ROUNDS = 15;

const root = join(import.meta.dirname, '..');
const build = resolve(process.argv[2] ?? join(root, 'dist/web'));

interface StoredPiece {
  class: string;
  object: Record<string, unknown>;
}

let pieceCount = 0;
function piece(name: string, values: Record<string, unknown>): StoredPiece {
  return { class: name, object: { id: `${name}-${pieceCount++}`, ...values } };
}

const label = (values: Record<string, unknown>) => piece('Label', { style: 'hint', ...values });
const button = (text: string, actions: StoredPiece[] = []) =>
  piece('Button', { text, style: 'primary', actionList: piece('ActionList', { actions }) });
const link = (text: string, route: string) => button(text, [piece('Link', { route })]);

/** The pages that are measured, by route, and the buttons that have to be there before anybody can press. */
const PAGES: Record<string, { elements: StoredPiece[]; buttons: number }> = {
  'labels and buttons': {
    elements: Array.from({ length: 1200 }, (_, index) =>
      index % 6 === 5 ? button(`Button ${index}`) : label({ text: `Label ${index}` }),
    ),
    buttons: 200,
  },
  'list of rows': {
    elements: [
      piece('CollectionContainer', {
        sourceType: 'pictureCollection',
        evalImageCollectionSource: 'Array.from({ length: 1000 }, (_, index) => index)',
        elements: [
          label({ evalText: '"Row " + pageData.entryData.collectionData', order: 0 }),
          label({ text: 'Second label', order: 1 }),
          label({ text: 'Third label', order: 2 }),
          { ...button('Open'), order: 3 },
        ],
      }),
    ],
    buttons: 1000,
  },
  // A list builds the rows that are seen: here those of a screen, out of a thousand.
  'list of documents': {
    elements: [
      piece('ListBasic', {
        database: 'row',
        elements: [
          label({ evalText: '"Row " + pageData.document.name' }),
          label({ text: 'Second label' }),
          label({ text: 'Third label' }),
          button('Open'),
        ],
      }),
    ],
    buttons: 20,
  },
};

/** A local table with the documents of the list. */
const DOCUMENTS = {
  databaseManager: piece('DatabaseManager', {
    migrations: {
      1: {
        id: '1',
        type: 'createTable',
        tableName: 'row',
        fields: [{ name: 'name', type: 'TEXT' }],
      },
    },
  }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"bench"' }),
      piece('ExecuteExpression', {
        expression:
          "updateStoreService.updateDocuments('row', Array.from({ length: 1000 }, (_, name) => ({ name })))",
      }),
    ],
  }),
};

async function createProject(folder: string): Promise<void> {
  const project = join(folder, 'maintenance01');
  await cp(join(root, 'peers/projects/maintenance01'), project, { recursive: true });
  const write = (name: string, content: object) =>
    writeFile(join(project, name), JSON.stringify(content));
  const routes = Object.keys(PAGES);
  const page = (route: string, elements: StoredPiece[]) => {
    elements.forEach((element, order) => (element.object['order'] = order));
    const values = { route, elements, pageType: 'PageBasic', loginProtected: false };
    return write(`pages/${route}.json`, piece('PageBasic', values));
  };
  await page(
    'home',
    routes.map((route) => link(route, route)),
  );
  for (const route of routes) {
    await page(route, [link('Back', 'home'), ...PAGES[route].elements]);
  }
  const read = async (name: string) => JSON.parse(await readFile(join(project, name), 'utf8'));
  await write('project.json', { ...(await read('project.json')), pages: ['home', ...routes] });
  const settings: StoredPiece = await read('global-config.json');
  Object.assign(settings.object, DOCUMENTS);
  await write('global-config.json', settings);
}

interface Times {
  /** From the press that opens the page until it is laid out. */
  player: number;
  /** The same for a page that a press builds by hand. */
  dom: number;
  /** From a press on the shown page until the screen has followed. */
  tap: number;
}

/** Runs in the browser, on the home page, and ends there. */
async function measureOnce({ route, buttons }: { route: string; buttons: number }): Promise<Times> {
  const nextTask = () =>
    new Promise<void>((resolve) => {
      const channel = new MessageChannel();
      channel.port1.onmessage = () => resolve();
      channel.port2.postMessage(null);
    });
  const findButtons = () => [...document.querySelectorAll<HTMLElement>('.web-btn')];
  const press = (text: string) =>
    findButtons()
      .find((each) => each.textContent.trim() === text)
      ?.click();
  const waitForButtons = async (isThere: (count: number) => boolean) => {
    while (!isThere(document.getElementsByClassName('web-btn').length)) {
      await nextTask();
    }
  };
  const layOut = () => document.body.offsetHeight;
  const settle = () => new Promise((resolve) => setTimeout(resolve, 350));

  const home = document.querySelector('.align-container') as HTMLElement;
  const homeButtonCount = findButtons().length;

  const create = (parent: Node, name: string, className: string, text: string) => {
    const element = document.createElement(name);
    element.className = className;
    element.id = `${name}-${text}`;
    element.textContent = text;
    parent.appendChild(element);
    return element;
  };
  const createButton = (parent: Node, text: string) => {
    const element = create(parent, 'button', 'web-btn primary text-no-wrap', text);
    element.addEventListener('click', () => element.classList.toggle('pressed'));
  };
  const buildByHand = () => {
    const page = document.createElement('div');
    for (let index = 0; index < (buttons === 200 ? 1200 : 1000); index++) {
      if (buttons === 200) {
        if (index % 6 === 5) {
          createButton(page, `Button ${index}`);
        } else {
          create(page, 'div', 'hint text-no-wrap', `Label ${index}`);
        }
      } else {
        const row = document.createElement('div');
        for (const text of [`Row ${index}`, 'Second label', 'Third label']) {
          create(row, 'div', 'hint text-no-wrap', text);
        }
        createButton(row, 'Open');
        page.appendChild(row);
      }
    }
    home.appendChild(page);
    return page;
  };

  await settle();
  const domStart = performance.now();
  const page = buildByHand();
  layOut();
  const dom = performance.now() - domStart;
  page.remove();

  await settle();
  const playerStart = performance.now();
  press(route);
  await waitForButtons((count) => count > buttons);
  layOut();
  const player = performance.now() - playerStart;

  await settle();
  const tapStart = performance.now();
  findButtons()[5].click();
  await nextTask();
  layOut();
  const tap = performance.now() - tapStart;

  await settle();
  press('Back');
  await waitForButtons((count) => count === homeButtonCount);
  return { player, dom, tap };
}

function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)];
}

async function measure(page: Page): Promise<boolean> {
  let isFast = true;
  for (const [route, { buttons }] of Object.entries(PAGES)) {
    const rounds: Times[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      rounds.push(await page.evaluate(measureOnce, { route, buttons }));
    }
    const player = median(rounds.map((times) => times.player));
    const dom = median(rounds.map((times) => times.dom));
    const tap = median(rounds.map((times) => times.tap));
    const ratio = player / dom;
    const first = rounds[0].player / rounds[0].dom;
    console.log(
      `${route}: ${ratio.toFixed(1)} times DOM (${player.toFixed(0)} to ${dom.toFixed(0)} ms, ` +
        `at first ${first.toFixed(1)} times), a tap takes ${tap.toFixed(1)} ms`,
    );
    isFast &&= ratio <= MOST_TIMES_DOM && tap <= MOST_TAP_TIME;
  }
  return isFast;
}

const folder = await mkdtemp(join(tmpdir(), 'bench-elements-'));
await createProject(folder);
const peers = await createPeers({ dataFile: ':memory:', projectsFolder: folder });
await peers.listen({ port: 0 });
const site = await createSite(build, (peers.server.address() as AddressInfo).port);
await site.listen({ port: 0 });
const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error('In the page:', error));
  await page.goto(`http://localhost:${(site.server.address() as AddressInfo).port}/`);
  await page.getByRole('button', { name: Object.keys(PAGES)[0] }).waitFor();
  if (!(await measure(page))) {
    console.error(
      `Too slow: at most ${MOST_TIMES_DOM} times DOM, and ${MOST_TAP_TIME} ms for a tap.`,
    );
    process.exitCode = 1;
  }
} finally {
  await browser.close();
  await Promise.all([site.close(), peers.close()]);
  await rm(folder, { recursive: true });
}
