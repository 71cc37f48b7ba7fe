import type { Page } from '@playwright/test';
import type { FastifyInstance } from 'fastify';
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import type { Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Journal } from '../../peers/journal.ts';
import { createPeers } from '../../peers/server.ts';
import { createSite } from '../../peers/site.ts';
import type { EnvironmentSettings } from '../../peers/site.ts';

const root = join(import.meta.dirname, '../..');
const code = 'maintenance01';
/** The sample project whose users sign in. */
const orders = 'orders01';

export interface Piece {
  class: string;
  object: Record<string, unknown>;
}

export interface TestProject {
  /** The addresses of the two builds, which play the project. */
  web: string;
  phone: string;
  /** The address of the servers that the project talks to. */
  peers: string;
  /** The ports whose pages the servers answer. */
  ports: number[];
  /** Its files, which the servers read afresh at each load. */
  folder: string;
  /** The SQLite file of the servers. */
  dataFile: string;
  /** Whether anybody reaches these servers and the two builds, as from a place without a network. */
  setReachable(isReachable: boolean): void;
  close(): Promise<void>;
}

/**
 * Serves both builds with the sample project, or with other pages in its place; the first one opens.
 * The settings replace those of the sample, the environment that of both builds.
 */
export async function serveProject(
  pages?: Piece[],
  settings?: object,
  environment?: EnvironmentSettings,
): Promise<TestProject> {
  const temporaryFolder = await mkdtemp(join(tmpdir(), 'player-'));
  const dataFile = join(temporaryFolder, 'peers.sqlite');
  const projectsFolder = join(temporaryFolder, 'projects');
  await cp(join(root, 'peers/projects'), projectsFolder, { recursive: true });
  const folder = join(projectsFolder, code);
  if (pages) {
    await replacePages(folder, pages, settings);
  }
  const ports: number[] = [];
  const peers = await createPeers({
    dataFile,
    visitors: { ports },
    projectsFolder,
    journal: new Journal(),
  });
  const port = await listen(peers);
  const sites = await Promise.all(
    ['web', 'phone'].map((build) => createSite(join(root, 'dist', build), port, environment)),
  );
  ports.push(...(await Promise.all(sites.map(listen))));
  const servers = [peers, ...sites].map(({ server }) => server);
  let isReachable = true;
  servers.forEach((server) =>
    server.on('connection', (socket: Socket) => isReachable || socket.destroy()),
  );
  const [web, phone] = ports.map((each) => `http://localhost:${each}/`);
  return {
    web,
    phone,
    peers: `http://localhost:${port}`,
    ports,
    folder,
    dataFile,
    setReachable(isNowReachable) {
      isReachable = isNowReachable;
      servers.forEach((server) => server.closeAllConnections());
    },
    async close() {
      // The browser keeps its connections open.
      servers.forEach((server) => server.closeAllConnections());
      await Promise.all([peers, ...sites].map((server) => server.close()));
      // A request may still be writing there.
      await rm(temporaryFolder, { recursive: true, maxRetries: 5 });
    },
  };
}

/** Serves both builds with the sample project that asks for a sign-in. */
export async function serveOrders(): Promise<TestProject> {
  const project = await serveProject();
  await cp(join(project.folder, '..', orders), project.folder, { recursive: true });
  return project;
}

/** Whether the browser has every file of the application. */
export async function isApplicationKept(): Promise<boolean> {
  const registration = await navigator.serviceWorker.getRegistration();
  return Boolean(registration?.active);
}

/** Goes back as people do, who see a page first: a phone takes an earlier press for one on the page before. */
export async function pressBack(page: Page): Promise<void> {
  await page.waitForFunction(async () => {
    await new Promise(requestAnimationFrame);
    return !document.querySelector('.app-opening');
  });
  await page.goBack();
}

/** Answers the port, whichever is free. */
async function listen(server: FastifyInstance): Promise<number> {
  return Number(new URL(await server.listen({ host: 'localhost', port: 0 })).port);
}

async function replacePages(folder: string, pages: Piece[], settings?: object): Promise<void> {
  const routes = pages.map(({ object }) => String(object['route']));
  await change(join(folder, 'project.json'), { pages: routes });
  const global = JSON.parse(await readFile(join(folder, 'global-config.json'), 'utf8')) as Piece;
  const { actions } = (global.object['actionList'] as { object: { actions: Piece[] } }).object;
  // These pages have documents of their own, and nothing to exchange.
  const openDatabase = actions.filter((action) => action.class === 'ManageDatabase');
  const actionList = piece('ActionList', { actions: openDatabase });
  Object.assign(global.object, { launchPage: routes[0], actionList }, settings);
  await change(join(folder, 'global-config.json'), global);
  await Promise.all(
    pages.map((page, index) =>
      writeFile(join(folder, 'pages', `${routes[index]}.json`), JSON.stringify(page)),
    ),
  );
}

async function change(file: string, members: object): Promise<void> {
  const content = JSON.parse(await readFile(file, 'utf8')) as object;
  await writeFile(file, JSON.stringify({ ...content, ...members }));
}

let pieces = 0;

export function piece(kind: string, object: Record<string, unknown> = {}): Piece {
  return { class: kind, object: { id: `${kind}-${pieces++}`, ...object } };
}

export function page(route: string, elements: Piece[], object: object = {}): Piece {
  return piece('PageBasic', {
    pageType: 'PageBasic',
    route,
    loginProtected: false,
    elements,
    ...object,
  });
}

export function button(text: string, ...actions: Piece[]): Piece {
  return piece('Button', { text, actionList: piece('ActionList', { actions }) });
}

export function link(text: string, route: string): Piece {
  return button(text, piece('Link', { route }));
}

/** The settings of a project with one flow, "f", which carries variables between its pages. */
export function flow(...pageGroups: object[]): object {
  return { transitionManager: piece('TransitionManager', { flows: [{ name: 'f', pageGroups }] }) };
}

/** A list of visits, each of which opens on the page "visit". */
export function listVisits(evalText: string): Piece {
  return piece('ListBasic', {
    database: 'visit',
    tapAction: piece('PressAction', {
      type: 'action',
      actions: [piece('Link', { route: 'visit' })],
    }),
    elements: [piece('Label', { evalText })],
  });
}

/** Exchanges the visits with the local back end. */
export const exchangeVisits = piece('Synchronization', {
  username: "'ann'",
  password: "'secret'",
  tables: [
    piece('SyncTable', {
      name: 'visit',
      pullSuffix: 'visit/documents',
      postSuffix: 'visit',
      putSuffix: 'visit/',
    }),
  ],
});

/** Lets a form on the page "visit" edit what was pressed on "home". */
export const visitFlow = flow(
  {
    routes: ['home'],
    type: 'write',
    writeVariables: [
      { type: 'constantValue', value: 'edit', key: 'formType' },
      { type: 'contextElement', value: 'selectedDocument', key: 'visit' },
    ],
  },
  {
    routes: ['visit'],
    type: 'read',
    readVariables: [
      { type: 'storedVariable', value: 'formType', key: 'formData.formType' },
      { type: 'storedVariable', value: 'visit', key: 'formData.baseDocument' },
    ],
  },
);

const migration = {
  id: '1',
  type: 'createTable',
  tableName: 'visit',
  fields: [
    { name: 'place', type: 'TEXT' },
    { name: 'remark', type: 'TEXT' },
  ],
};
/** The settings of a project with one visit, which can be edited on the page "visit". */
export const visits = {
  databaseManager: piece('DatabaseManager', { migrations: { 1: migration } }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      piece('ExecuteExpression', {
        expression: `updateStoreService.updateDocuments('visit', [{ place: 'Bakery' }])`,
      }),
    ],
  }),
  ...visitFlow,
};
