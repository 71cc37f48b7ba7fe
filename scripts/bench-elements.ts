// Measures how long the built web player takes to show many elements, beside DOM written by hand that
// shows the same in the same browser. The ratio counts, not the times. Build the player first.
import { chromium } from '@playwright/test';
import type { Page } from '@playwright/test';
import { link, page as pageOf, piece, serveProject } from '../e2e/player/test-project.ts';
import type { Piece } from '../e2e/player/test-project.ts';
import { findBrowser } from './browser.mjs';

const MOST_TIMES_DOM = 3;
const MOST_TAP_TIME = 20;
const ROUNDS = 15;

interface MeasuredPage {
  route: string;
  elements: Piece[];
  /** The buttons that have to be there before anybody can press. */
  buttons: number;
  /** Whether it shows rows of three labels and a button, or labels with a button here and there. */
  hasRows: boolean;
}

const label = (values: Record<string, unknown>) => piece('Label', { style: 'hint', ...values });
const createRow = (name: string) => [
  label({ order: 0, evalText: `"Row " + ${name}` }),
  label({ order: 1, text: 'Second label' }),
  label({ order: 2, text: 'Third label' }),
  piece('Button', { order: 3, text: 'Open' }),
];

const PAGES: MeasuredPage[] = [
  {
    route: 'labels and buttons',
    elements: Array.from({ length: 1200 }, (_, order) =>
      order % 6 === 5
        ? piece('Button', { order, text: `Button ${order}` })
        : label({ order, text: `Label ${order}` }),
    ),
    buttons: 200,
    hasRows: false,
  },
  {
    route: 'collection of rows',
    elements: [
      piece('CollectionContainer', {
        sourceType: 'pictureCollection',
        evalImageCollectionSource: 'Array.from({ length: 1000 }, (_, index) => index)',
        elements: createRow('pageData.entryData.collectionData'),
      }),
    ],
    buttons: 1000,
    hasRows: true,
  },
  {
    // A list builds the rows that are seen: here those of a screen, out of a thousand.
    route: 'list of documents',
    elements: [
      piece('ListBasic', { database: 'row', elements: createRow('pageData.document.name') }),
    ],
    buttons: 20,
    hasRows: true,
  },
];

/** A local table with the documents of the list. */
const SETTINGS = {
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

interface Times {
  /** From the press that opens the page until it is laid out. */
  player: number;
  /** The same for a page that is built by hand. */
  dom: number;
  /** From a press on the shown page until the screen has followed. */
  tap: number;
}

/** Runs in the browser, on the home page, and ends there. */
async function measureOnce({
  route,
  buttons,
  hasRows,
}: Omit<MeasuredPage, 'elements'>): Promise<Times> {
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

  const add = (parent: Node, name: string, className: string, text: string) => {
    const element = document.createElement(name);
    element.className = className;
    element.id = `${name}-${text}`;
    element.textContent = text;
    parent.appendChild(element);
    return element;
  };
  const addLabel = (parent: Node, text: string) => add(parent, 'div', 'hint text-no-wrap', text);
  const addButton = (parent: Node, text: string) => {
    const element = add(parent, 'button', 'web-btn', text);
    element.addEventListener('click', () => element.classList.toggle('pressed'));
  };
  const addRow = (parent: Node, index: number) => {
    const row = document.createElement('div');
    [`Row ${index}`, 'Second label', 'Third label'].forEach((text) => addLabel(row, text));
    addButton(row, 'Open');
    parent.appendChild(row);
  };
  const buildByHand = () => {
    const page = document.createElement('div');
    for (let index = 0; index < (hasRows ? 1000 : 1200); index++) {
      if (hasRows) {
        addRow(page, index);
      } else if (index % 6 === 5) {
        addButton(page, `Button ${index}`);
      } else {
        addLabel(page, `Label ${index}`);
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

/** Answers whether the page is fast enough. */
async function measure(page: Page, { elements: _, ...measured }: MeasuredPage): Promise<boolean> {
  const rounds: Times[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    rounds.push(await page.evaluate(measureOnce, measured));
  }
  const [player, dom, tap] = (['player', 'dom', 'tap'] as const).map((name) =>
    median(rounds.map((times) => times[name])),
  );
  const ratio = player / dom;
  console.log(
    `${measured.route}: ${ratio.toFixed(1)} times DOM (${player.toFixed(0)} to ${dom.toFixed(0)} ms), ` +
      `a tap takes ${tap.toFixed(1)} ms`,
  );
  return ratio <= MOST_TIMES_DOM && tap <= MOST_TAP_TIME;
}

const home = pageOf(
  'home',
  PAGES.map(({ route }) => link(route, route)),
);
const measuredPages = PAGES.map(({ route, elements }) =>
  pageOf(route, [link('Back', 'home'), ...elements]),
);
const project = await serveProject([home, ...measuredPages], SETTINGS);
const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error('In the page:', error));
  await page.goto(project.web);
  await page.getByText(PAGES[0].route).waitFor();
  let isFast = true;
  for (const measured of PAGES) {
    isFast = (await measure(page, measured)) && isFast;
  }
  if (!isFast) {
    console.error(
      `Too slow: at most ${MOST_TIMES_DOM} times DOM, and ${MOST_TAP_TIME} ms for a tap.`,
    );
    process.exitCode = 1;
  }
} finally {
  await browser.close();
  await project.close();
}
