/*
 * Builds a small project on a configuration server and reads it back, as a branch holds it or as a
 * live follower gets it. `createStudio` has to run before the two readers, which ask for the
 * project and branches that it makes. All requests pass through `send`, one awaited after another,
 * and are injected into the Fastify instance, so it needs no open port.
 */
import type { FastifyInstance } from 'fastify';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';

export const PROJECT = 'studio';
export const LIVE_CODE = 'live1234';
export const BRANCHES = ['dev', 'next'];
export const AUTHORIZATION = `Basic ${Buffer.from('designer:Drawing-1').toString('base64')}`;

const panel = (id: string, ...elements: StoredPiece[]): StoredPiece => ({
  class: 'Panel',
  object: { id, elements },
});
/**
 * The id follows from the route, so 'home' becomes 'PageBasic-home', and two pages with one route
 * would share an id.
 */
const page = (route: string, ...elements: StoredPiece[]) => ({
  class: 'PageBasic',
  object: { id: `PageBasic-${route}`, route, elements, backButton: { behavior: 'none' } },
});
const visit = {
  id: '1',
  type: 'createTable' as const,
  tableName: 'visit',
  fields: [{ name: 'name', type: 'TEXT' as const }],
};

/** A small project, in which some migrations find work. */
const CONFIGURATION: ProjectConfiguration = {
  globalConfig: {
    class: 'ProjectGlobalConfig',
    object: {
      launchPage: 'home',
      databaseManager: {
        class: 'DatabaseManager',
        object: { tables: {}, migrations: { 1: visit } },
      },
      actionList: { class: 'ActionList', object: { id: 'ActionList-global', actions: [] } },
    },
  },
  pages: [
    page('home', panel('Panel-a'), panel('Panel-box', panel('Panel-b')), panel('Panel-c')),
    page('list', panel('Panel-d'), {
      class: 'DialogChoice',
      object: { id: 'DialogChoice-1', actions: [panel('Panel-e')] },
    }),
    // Written by hand, without a list for its actions.
    page('buttons', { class: 'Button', object: { id: 'Button-1' } }),
  ],
  tests: null,
  translations: { fr: { a: 'un' } },
  css: { title: { className: 'title', properties: {} } },
  assets: [],
};

/** Makes the project on a new server. */
export async function createStudio(server: FastifyInstance): Promise<void> {
  const text = { S: PROJECT };
  const item = { code: text, name: text, description: text, codeVersion: text };
  // The order counts: the configuration is put into a project that has to exist, and the branches
  // come last.
  await send(server, 'POST', '/v2/project/create', { Item: item });
  await send(server, 'PUT', `/v2/project/${PROJECT}/config`, { configRaw: CONFIGURATION });
  for (const branch of BRANCHES) {
    await send(server, 'POST', `/git/${PROJECT}/create-branch/${branch}`, {});
  }
}

/** What a branch holds by now. */
export async function readBranch(
  server: FastifyInstance,
  branch: string,
): Promise<ProjectConfiguration> {
  const address = `/config/${PROJECT}`;
  // A branch is read in two steps, first its commit id, then the configuration of that commit.
  // What is pushed between the two requests is therefore not in the answer.
  const { configCommitId } = await send(
    server,
    'GET',
    `${address}/get-config-info-config/${branch}`,
  );
  const version = await send(server, 'GET', `${address}/get-config-by-commit/${configCommitId}`);
  return version.configRaw;
}

/** What phones show that follow the designer live. */
export async function readFollowed(server: FastifyInstance): Promise<ProjectConfiguration> {
  const slot = `/config/${PROJECT}/get-config-live/${LIVE_CODE}/full`;
  return (await send(server, 'GET', slot)).configRaw;
}

async function send(
  server: FastifyInstance,
  method: 'GET' | 'POST' | 'PUT',
  url: string,
  payload?: object,
) {
  const headers = { authorization: AUTHORIZATION };
  const answer = await server.inject({ method, url, payload, headers });
  // Any other status ends the setup or reading at once, even another 2xx such as 204.
  if (answer.statusCode !== 200) {
    throw new Error(`${method} ${url}: ${answer.body}`);
  }
  // The body has to be JSON even where the caller ignores it, or parsing throws.
  return answer.json();
}
