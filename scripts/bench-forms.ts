// Measures how long the built web player takes to open a large form and to follow a typed letter, beside
// a form written by hand that does the same in the same browser. What counts is the ratio of the time
// that the page's main thread works, up to the painted screen. Build the player first.
import { chromium } from '@playwright/test';
import type { CDPSession, Page } from '@playwright/test';
import { link, page as pageOf, piece, serveProject } from '../e2e/player/test-project.ts';
import { findBrowser } from './browser.mjs';

const MOST_TIMES_DOM = { opening: 2.5, letter: 2 };
const ROUNDS = 12;
const QUESTIONS = 500;
const LETTERS = 'twelveletter';

/** Every tenth question shows only while the first field does not say "short". */
const form = piece('Form', {
  elements: Array.from({ length: QUESTIONS }, (_, order) =>
    piece('LabelAndTextQuestion', {
      order,
      key: `field${order}`,
      label: `Question ${order}`,
      required: order % 3 === 0,
      ...(order % 10 === 9 && {
        dynamicCondition: 'globalForm.value.field0 !== "short"',
        checkConditionOnlyOnce: false,
      }),
    }),
  ),
});

/** Runs in the browser, and ends when the form is on the screen. */
async function openPlayerForm(questionCount: number): Promise<void> {
  [...document.querySelectorAll('button')]
    .find((button) => button.textContent.trim() === 'form')
    ?.click();
  while (document.querySelectorAll('input:enabled').length !== questionCount) {
    await new Promise((resolve) => setTimeout(resolve));
  }
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}

/** The same without the player, at the end of the home page. */
async function openFormByHand(questionCount: number): Promise<void> {
  const page = document.createElement('div');
  const values: Record<string, string> = {};
  const conditionalQuestions: HTMLElement[] = [];
  for (let index = 0; index < questionCount; index++) {
    // The name gives the question the look of the player's own.
    const question = document.createElement('app-question-container-cmp');
    const label = document.createElement('label');
    const field = document.createElement('input');
    const error = document.createElement('div');
    const isRequired = index % 3 === 0;
    const key = `field${index}`;
    label.textContent = `Question ${index}${isRequired ? ' *' : ''}`;
    label.htmlFor = field.id = key;
    field.maxLength = 99999;
    field.addEventListener('input', () => {
      values[key] = field.value;
      error.textContent = isRequired && !field.value ? 'Required value' : '';
      for (const each of conditionalQuestions) {
        each.hidden = values['field0'] === 'short';
      }
    });
    question.append(label, field, error);
    page.append(question);
    if (index % 10 === 9) {
      conditionalQuestions.push(question);
    }
  }
  document.querySelector('.align-container')?.append(page);
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}

interface Times {
  opening: number;
  letter: number;
}

/** How long the main thread has worked so far, in milliseconds. */
async function getWorkTime(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN);
}

async function measure(
  page: Page,
  session: CDPSession,
  openForm: (questionCount: number) => Promise<void>,
): Promise<Times> {
  const start = await getWorkTime(session);
  await page.evaluate(openForm, QUESTIONS);
  const opened = await getWorkTime(session);
  await page.locator('#field5').focus();
  await page.waitForTimeout(100);

  const focused = await getWorkTime(session);
  // Each letter gets a frame of its own.
  await page.keyboard.type(LETTERS, { delay: 20 });
  await page.waitForTimeout(20);
  const typed = await getWorkTime(session);
  return { opening: opened - start, letter: (typed - focused) / LETTERS.length };
}

function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)];
}

const project = await serveProject([
  pageOf('home', [link('form', 'form')]),
  pageOf('form', [link('home', 'home'), form]),
]);
const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error('In the page:', error));
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  await page.goto(project.web);

  const rounds: Record<'player' | 'dom', Times>[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.getByRole('button', { name: 'form' }).waitFor();
    const dom = await measure(page, session, openFormByHand);
    await page.evaluate(() =>
      document.querySelector('.align-container')?.lastElementChild?.remove(),
    );
    const player = await measure(page, session, openPlayerForm);
    rounds.push({ player, dom });
    await page.goBack();
  }

  for (const part of ['opening', 'letter'] as const) {
    const player = median(rounds.map((times) => times.player[part]));
    const dom = median(rounds.map((times) => times.dom[part]));
    const ratio = player / dom;
    console.log(
      `${part}: ${ratio.toFixed(1)} times DOM (${player.toFixed(1)} to ${dom.toFixed(1)} ms)`,
    );
    if (ratio > MOST_TIMES_DOM[part]) {
      console.error(`Too slow: at most ${MOST_TIMES_DOM[part]} times DOM.`);
      process.exitCode = 1;
    }
  }
} finally {
  await browser.close();
  await project.close();
}
