import type { Page } from '@playwright/test';
import { randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  button,
  exchangeVisits,
  page as pageOf,
  piece,
  serveProject,
} from '../../e2e/player/test-project.ts';
import type { TestProject } from '../../e2e/player/test-project.ts';
import { Random } from '../faults/random.ts';
import { damageText, damageValue } from './damage.ts';

const KEPT = 'Kept since the start';
const LONGEST_START = { timeout: 20_000 };

/** What a player reads at its start: what the servers answer. */
const ANSWERS = /get-config-info|get-config-by-commit|\/documents/;

const store = piece('ExecuteExpression', {
  expression: `updateStoreService.createDocument('visit', { work: '${KEPT}' })`,
});
const tell = piece('DisplayToast', { text: 'Stored', queueOrder: 1 });
const list = piece('ListBasic', {
  database: 'visit',
  elements: [piece('Label', { evalText: 'pageData.document.work' })],
});

export function serveDamagedProject(): Promise<TestProject> {
  return serveProject([
    pageOf('home', [button('Store', store, tell), button('Synchronise', exchangeVisits), list]),
  ]);
}

/** Stores a document, which has to outlast all that follows. */
export async function prepare(page: Page, { web }: TestProject): Promise<void> {
  await page.goto(web);
  await page.getByRole('button', { name: 'Store' }).click();
  await page.getByRole('status').waitFor();
}

/**
 * Starts the player with something damaged, and then with good data. Answers what went wrong: a start that
 * neither shows a page nor says why, or does not open the application with a configuration that it had before, or a
 * document that is lost.
 */
export async function startDamaged(
  page: Page,
  project: TestProject,
  seed: number,
): Promise<string | undefined> {
  const random = new Random(seed);
  const damage = random.pick([damageSetting, damageAnswer, damageAnswer, damageDatabase]);
  const { name, mustOpen, mend } = await damage(page, random, project);
  await page.goto(project.web);
  const hasStarted = await page.waitForFunction(isStartOver, null, LONGEST_START).then(
    () => true,
    () => false,
  );
  const isOpen = !mustOpen?.() || (await page.locator('app-element').count()) > 0;
  const closed = isOpen ? '' : await readPage(page);
  const synchronise = page.getByRole('button', { name: 'Synchronise' });
  if (await synchronise.isVisible()) {
    // What is damaged may be the button.
    const answer = page.waitForResponse(/documents/, { timeout: 5000 }).catch(() => null);
    await Promise.all([answer, synchronise.click()]);
  }
  await mend();
  await page.goto(project.web);
  const isKept = await page
    .getByText(KEPT)
    .first()
    .waitFor(LONGEST_START)
    .then(
      () => true,
      () => false,
    );
  if (!isOpen) {
    return `the application is closed after ${name()}. It says: ${closed}`;
  }
  if (hasStarted && isKept) {
    return undefined;
  }
  const shown = await readPage(page);
  return `${hasStarted ? 'a document is lost' : 'nothing is shown'} after ${name()}. Now: ${shown}`;
}

function readPage(page: Page): Promise<string> {
  return page.evaluate(() => document.body.innerText.slice(0, 200));
}

/** Runs in the browser: whether a page shows its elements, or the reason why there is none. */
function isStartOver(): boolean {
  const alert = document.querySelector('[role=alert]:not([hidden])');
  return !!document.querySelector('app-element') || !!alert?.textContent.trim();
}

interface Damage {
  /** Says what was damaged, once the player has started with it. */
  name(): string;
  /** Whether nothing is damaged that the application can't do without, or has from before. */
  mustOpen?(): boolean;
  mend(): Promise<unknown>;
}

async function damageSetting(page: Page, random: Random): Promise<Damage> {
  const settings = await page.evaluate(() => ({ ...localStorage }) as Record<string, string>);
  const key = random.pick(Object.keys(settings));
  const value = damageJson(random, settings[key]);
  await page.evaluate(([name, text]) => localStorage.setItem(name, text), [key, value]);
  return {
    name: () => `the setting ${key}: ${findDifference(settings[key], value)}`,
    mend: async () => {},
  };
}

async function damageAnswer(page: Page, random: Random, project: TestProject): Promise<Damage> {
  await publish(project);
  let answersBefore = random.between(0, 2);
  let name = 'no damage';
  let mustOpen = true;
  await page.route(ANSWERS, async (route) => {
    const answer = await route.fetch();
    if (answersBefore-- !== 0) {
      return route.fulfill({ response: answer });
    }
    const text = await answer.text();
    const body = damageJson(random, text);
    name = `${route.request().url()}: ${findDifference(text, body)}`;
    mustOpen = !name.includes('get-config-by-commit') || hasElements(body);
    return route.fulfill({ response: answer, body });
  });
  const mend = async () => {
    await page.unrouteAll({ behavior: 'ignoreErrors' });
    await publish(project);
  };
  return { name: () => name, mustOpen: () => mustOpen, mend };
}

/** A page without elements may be meant so. */
function hasElements(answer: string): boolean {
  const [, elements = ''] = /"elements":(.{3})/.exec(answer) ?? [];
  return elements === '[{"';
}

/** Gives the project a new version, since a player asks for each only once. */
async function publish({ folder }: TestProject): Promise<void> {
  const translations = { en: { version: randomUUID() } };
  await writeFile(join(folder, 'translations.json'), JSON.stringify(translations));
}

/** Writes over a part of each file, and puts it back afterwards. */
async function damageDatabase(page: Page, random: Random, { web }: TestProject): Promise<Damage> {
  const place = random.between(0, 60_000);
  const write = async (text: string | null) => {
    await page.goto(`${web}environment.json`);
    // The player that was left may hold the files for a moment longer.
    for (let tries = 0; tries < 50; tries++) {
      const isWritten = await page.evaluate(writeDatabases, { place, text }).catch(() => false);
      if (isWritten) {
        return;
      }
      await page.waitForTimeout(100);
    }
    throw new Error('The player does not let go of its databases');
  };
  await write('damaged'.repeat(random.between(1, 1000)));
  return { name: () => `the databases at ${place}`, mend: () => write(null) };
}

/** Runs in the browser. Without a text, the files get back what they held before. */
async function writeDatabases({ place, text }: { place: number; text: string | null }) {
  const copies = await caches.open('databases before');
  const files = await navigator.storage.getDirectory();
  const folders = [await files.getDirectoryHandle('databases')];
  for (const folder of folders) {
    for await (const entry of folder.values()) {
      if (entry instanceof FileSystemDirectoryHandle) {
        folders.push(entry);
        continue;
      }
      const handle = entry as FileSystemFileHandle;
      const path = `/${(await files.resolve(handle))?.map(encodeURIComponent).join('/')}`;
      const before = text === null ? await copies.match(path) : undefined;
      const content = before ? await before.blob() : await handle.getFile();
      if (text !== null) {
        await copies.put(path, new Response(await content.arrayBuffer()));
      }
      const file = await handle.createWritable({ keepExistingData: text !== null });
      await file.write(text === null ? content : { type: 'write', position: place, data: text });
      await file.close();
    }
  }
  return true;
}

function damageJson(random: Random, text: string): string {
  try {
    return JSON.stringify(damageValue(random, JSON.parse(text)));
  } catch {
    return damageText(random, text);
  }
}

function findDifference(before: string, after: string): string {
  const place = [...before].findIndex((sign, index) => sign !== after[index]);
  return `${before.slice(Math.max(0, place - 60), place + 60)} => ${after.slice(Math.max(0, place - 20), place + 60)}`;
}
