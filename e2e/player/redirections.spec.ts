/*
 * Checks that the credentials a project sends to its back end are not passed on when that back end
 * redirects to an unknown server. Three local servers take part: the back end redirects every
 * request, one target is named in the project's settings, and the other is not. Both targets write
 * down what arrives in the x-key header, and the test compares these notes after each button it
 * presses.
 */
import { expect, test } from '@playwright/test';
import { createServer } from 'node:http';
import type { RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { button, page as pageOf, piece, serveProject } from './test-project.ts';

/** Serves any page, which may send whatever it likes, and answers the address. */
async function serve(answer: RequestListener) {
  const server = createServer((request, response) => {
    response.setHeader('access-control-allow-origin', '*');
    response.setHeader('access-control-allow-headers', 'authorization, x-key');
    // Preflight requests are answered here and never reach the callback, so the lists below hold
    // real requests only.
    if (request.method === 'OPTIONS') {
      response.end();
    } else {
      answer(request, response);
    }
  });
  // Port 0 lets the system pick a free one, which can be read only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));
  // Connections kept alive by the browser would otherwise keep the server from closing.
  const close = () => server.close().closeAllConnections();
  return { url: `http://localhost:${(server.address() as AddressInfo).port}`, close };
}

const migration = {
  id: '1',
  type: 'createTable',
  tableName: 'visit',
  fields: [
    { name: 'api_id', type: 'INTEGER' },
    { name: 'place', type: 'TEXT' },
  ],
};

for (const build of ['web', 'phone'] as const) {
  test(`user name and password stay with the back end, ${build}`, async ({ page }) => {
    const strangers: string[] = [];
    const stranger = await serve(({ method, headers }, response) => {
      strangers.push(`${method} ${headers['x-key']}`);
      response.end('{"documents": []}');
    });
    const known: string[] = [];
    const second = await serve(({ headers }, response) => {
      // Keeps the scheme alone: a header "Basic abc" is noted as "Basic", a missing one as
      // "undefined".
      known.push(String(headers['x-key']).split(' ')[0]);
      response.writeHead(headers['x-key'] ? 200 : 401).end('{}');
    });
    const backEnd = await serve(({ url }, response) => {
      const location = url === '/second' ? second.url : stranger.url;
      // Status 307 keeps method and body, so a redirected POST would arrive as a POST with its
      // content.
      response.writeHead(307, { location }).end();
    });

    const signIn = (address: string) =>
      piece('CheckCondition', {
        type: 'UserAuthenticatedBasic',
        username: "'ann'",
        password: "'secret'",
        checkUrl: address,
      });
    const synchronise = piece('Synchronization', {
      username: "'ann'",
      password: "'secret'",
      tables: [piece('SyncTable', { name: 'visit', pullSuffix: 'visits', postSuffix: 'visits' })],
    });
    const visit = "updateStoreService.updateDocuments('visit', [{ place: 'Lille', api_id: -1 }])";
    const home = pageOf('home', [
      button('Sign in', signIn(`${backEnd.url}/second`)),
      button('Read', signIn(`${backEnd.url}/`)),
      button('Synchronise', synchronise),
    ]);
    const project = await serveProject([home], {
      apiBaseUrl: `${backEnd.url}/`,
      apiHeader: piece('ApiHeader', { authenticationKey: 'X-Key', headers: [] }),
      // The project names this server, too.
      defaultCssClass: second.url,
      databaseManager: piece('DatabaseManager', { migrations: { 1: migration } }),
      actionList: piece('ActionList', {
        actions: [
          piece('ManageDatabase', { username: '"worker"' }),
          piece('ExecuteExpression', { expression: visit }),
        ],
      }),
    });
    // Listens before the page opens, so that no message is missed.
    const log: string[] = [];
    page.on('console', (message) => log.push(message.text()));
    await page.goto(project[build]);
    await page.getByText('Sign in').click();
    // The first request comes without the header and gets a 401; the second brings it and is
    // accepted.
    await expect.poll(() => known).toEqual(['undefined', 'Basic']);
    await page.getByText('Read').click();
    await expect.poll(() => strangers).toEqual(['GET undefined']);
    await page.getByText('Synchronise').click();
    await expect.poll(() => log.join()).toContain('leads elsewhere');
    // The set folds repeated reads into one entry, while a POST or a request with the header would
    // add another.
    expect([...new Set(strangers)]).toEqual(['GET undefined']);
    await project.close();
    [stranger, second, backEnd].forEach(({ close }) => close());
  });
}
