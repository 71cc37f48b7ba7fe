/*
 * Drives the servers through their HTTP requests, over a copy of the projects in a temporary
 * folder and a database in memory, both fresh for each test. Most requests go through inject,
 * which needs no socket. The tests that lose a request or an answer listen on a port and use
 * fetch, because a broken connection shows only there. Some tests edit files of the project
 * between requests, and others first set faults with a PUT to /journal/switches.
 */
import { unzipSync } from 'fflate';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { FastifyInstance } from 'fastify';
import { cp, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Journal } from './journal.ts';
import type { JournalEntry } from './journal.ts';
import { createPeers } from './server.ts';

const project = 'maintenance01';
let folder: string;
let server: FastifyInstance;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'peers-'));
  await cp(join(import.meta.dirname, 'projects'), folder, { recursive: true });
  // Documents that the project brings along would upset the counts below, so each test starts with
  // none.
  await writeFile(join(folder, project, 'documents.json'), '{}');
  server = await createPeers({
    dataFile: ':memory:',
    projectsFolder: folder,
    visitors: { ports: [4200], origins: ['https://player.example'] },
    journal: new Journal(),
  });
});

// The server goes first: its onClose hook closes the database and the back end while the folder is
// still there.
afterEach(async () => {
  await server.close();
  await rm(folder, { recursive: true });
});

/**
 * A value of type never fits wherever a certain type is wanted, so tests can hand members on, as
 * in new URL(body['dlUrl']), without a cast.
 */
async function get(url: string): Promise<{ status: number; body: Record<string, never> }> {
  const answer = await server.inject(url);
  return { status: answer.statusCode, body: answer.json() };
}

it('answers the version of an edited project under a new commit, and keeps the old one', async () => {
  const information = `/config/${project}/get-config-info-prod/PROD`;
  // This id is taken before the edit and asked for after it. The old text can then no longer come
  // from the file, so it must have been kept.
  const before = (await get(information)).body['configCommitId'];
  const file = join(folder, project, 'translations.json');
  const text = (await readFile(file, 'utf8')).replace('New visit', 'Plan a visit');
  await writeFile(file, text);
  const after = (await get(information)).body['configCommitId'];

  const versions = await Promise.all(
    [before, after].map((commit) =>
      server.inject(`/config/${project}/get-config-by-commit/${commit}`),
    ),
  );
  expect(versions[0].body).toContain('New visit');
  expect(versions[1].body).toContain('Plan a visit');
});

it.each([
  {
    name: 'a forgotten comma',
    text: '{\n  "fr": {}\n\n  "en": {}\n}',
    fault: /line 2: Expected ','/,
  },
  { name: 'a comma too many', text: '{\n  "fr": {},\n}', fault: /line 2: Expected/ },
  { name: 'an open bracket', text: '{\n  "fr": {', fault: /line 2: Expected/ },
  { name: 'an empty file', text: '', fault: /line 1: Unexpected end/ },
])('names file and line of $name, in the terminal and to the player', async ({ text, fault }) => {
  const terminal = vi.spyOn(console, 'error').mockReturnValue();
  const file = join(folder, project, 'translations.json');
  const before = await readFile(file, 'utf8');
  await writeFile(file, text);
  const { status, body } = await get(`/config/${project}/get-config-info-prod/PROD`);
  await writeFile(file, before);
  // Below 500 the error handler of the server logs nothing, so the call expected on the terminal
  // is a separate one, with the message alone.
  expect(status).toBe(422);
  expect(body['errorCode']).toBe('UnreadableProjectException');
  expect(body['message']).toMatch(fault);
  expect(body['message']).toContain(`${project}/translations.json`);
  expect(terminal).toHaveBeenCalledWith(`\n${body['message'] as string}`);
});

it('tells a project where its back end is, and what that holds from the start', async () => {
  await writeFile(join(folder, project, 'documents.json'), '{"customer": [{"name": "Ann"}]}');
  const { body } = await get(`/config/${project}/get-config-info-prod/PROD`);
  const values = body['globalValues'] as { key: string; value: string }[];
  // The address is taken from the answer instead of being built here, so the test also shows that
  // it leads to the back end.
  const address = values.find(({ key }) => key === '%%backEnd%%')?.value ?? '';
  // The second request shows that the documents of the file are filled in once. Another Ann would
  // make the list longer, and toMatchObject compares the length of arrays.
  for (const request of ['first', 'second']) {
    const { documents } = (await server.inject(`${address}customer/documents`)).json();
    expect(documents, request).toMatchObject([{ api_id: 1, name: 'Ann' }]);
  }
});

it('hands out the address by which people reach it behind a proxy, and answers to that name', async () => {
  // The photos are JSON within JSON: the document holds them as a string. The answer gives them as
  // a list, with oven.png turned into a full address under media-files.
  const photos = JSON.stringify([{ picture: 'oven.png' }]);
  await writeFile(join(folder, project, 'documents.json'), JSON.stringify({ visit: [{ photos }] }));
  // The address is fixed when the servers are created, so this test needs a second set of them.
  // They are given no ports, which leaves player.example as the one known origin.
  const proxied = await createPeers({
    dataFile: ':memory:',
    projectsFolder: folder,
    address: 'https://config.example',
    visitors: { origins: ['https://player.example'] },
  });
  const backEnd = `https://config.example/back-end/${project}/`;
  // Some proxies ask by the name that people use, others by that of this machine.
  for (const host of ['config.example', 'localhost:4300']) {
    const ask = async (url: string) =>
      (await proxied.inject({ url, headers: { host, origin: 'https://player.example' } })).json();
    const { globalValues } = await ask(`/config/${project}/get-config-info-prod/PROD`);
    expect(globalValues).toContainEqual({ key: '%%backEnd%%', value: backEnd });
    const { documents } = await ask(`/back-end/${project}/visit/documents`);
    expect(documents[0].photos).toEqual([{ picture: `${backEnd}media-files/oven.png` }]);
  }
  // afterEach closes only the shared server.
  await proxied.close();
});

it('tells once in the terminal whose page is refused', async () => {
  const terminal = vi.spyOn(console, 'warn').mockReturnValue();
  const headers = { origin: 'https://forgotten.example' };
  await server.inject({ url: '/', headers });
  await server.inject({ url: '/', headers });
  // The warnings are joined before matching. A second one would bring another line break, which
  // the pattern allows only at the start.
  expect(terminal.mock.calls.flat().join()).toMatch(/^\nRefused: [^\n]*forgotten.example[^\n]*$/);
});

it('keeps the members of a document in their order', async () => {
  const { body } = await get(`/config/${project}/get-config-info-prod/PROD`);
  const version = await server.inject(
    `/config/${project}/get-config-by-commit/${body['configCommitId']}`,
  );
  // Parsing and writing JSON again keeps the order of named members. The text is therefore found
  // in the answer only if the order has survived, which a comparison of objects wouldn't notice.
  const stored = JSON.parse(await readFile(join(folder, project, 'global-config.json'), 'utf8'));
  // The style is taken over from the answer, so the comparison of text is about the other members.
  // The next line checks a piece of the style by itself.
  stored.object.globalCss = version.json().configRaw.globalConfig.object.globalCss;
  expect(stored.object.globalCss.ios).toContain('body {');
  expect(version.body).toContain(JSON.stringify(stored));
});

// The encoded slashes keep "../../peers" in one segment of the path, so it arrives as the code of
// a project.
it.each([
  ['an unknown project', '/config/nobody/get-config-info-prod/PROD', 404, 'NotFoundException'],
  ['a folder above', '/config/..%2F..%2Fpeers/get-config-info-prod/PROD', 404, 'NotFoundException'],
  [
    'an unknown branch',
    `/config/${project}/get-config-info-config/feature/x`,
    400,
    'BranchDoesNotExistException',
  ],
])('answers %s as JSON that a page of another origin may read', async (_, url, status, code) => {
  const answer = await server.inject({ url, headers: { origin: 'http://localhost:4200' } });
  expect(answer.statusCode).toBe(status);
  expect(answer.json().errorCode).toBe(code);
  // Errors need this header as much as good answers do: without it the browser would keep the
  // errorCode from the page.
  expect(answer.headers['access-control-allow-origin']).toBe('http://localhost:4200');
});

// Host and origin are checked separately. localhost:8080 is this machine but has a port that isn't
// listed. elsewhere.example:4200 has the right port, but its host header is no name of this
// server. A missing origin passes, yet the last case shows that the host must still be known.
it.each([
  { who: 'a program', headers: {}, kept: 1 },
  { who: 'a page of this machine', headers: { origin: 'http://localhost:4200' }, kept: 1 },
  {
    who: 'the same page on a phone',
    headers: { origin: 'https://127.0.0.1:4200', host: '127.0.0.1:4300' },
    kept: 1,
  },
  {
    who: 'a page that has a name',
    headers: { origin: 'https://player.example', host: 'player.example:4300' },
    kept: 1,
  },
  { who: 'a page of somebody else', headers: { origin: 'https://elsewhere.example' }, kept: 0 },
  { who: 'another program’s page', headers: { origin: 'http://localhost:8080' }, kept: 0 },
  { who: 'a page without an address', headers: { origin: 'null' }, kept: 0 },
  {
    who: 'a page whose name leads here',
    headers: { origin: 'http://elsewhere.example:4200', host: 'elsewhere.example:4300' },
    kept: 0,
  },
  { who: 'a page that reads by such a name', headers: { host: 'elsewhere.example' }, kept: 0 },
])('takes $kept documents of $who', async ({ headers, kept }) => {
  const url = `/back-end/${project}/customer`;
  const answer = await server.inject({ method: 'POST', url, headers, payload: { name: 'Ann' } });
  expect(answer.statusCode).toBe(kept ? 200 : 403);
  // This asks as a program, without the headers of the case, so the count can be read after a
  // refusal too. Zero shows that the request was stopped before anything was stored.
  expect((await server.inject(url)).json()).toHaveLength(kept);
});

it('packs the assets that a player names, whatever their names hold', async () => {
  // The names are joined with "_", and the second holds one itself. Splitting at each "_" would
  // give é.png, a and b.png, so the joined text can't be taken apart without knowing the assets.
  const names = ['é.png', 'a_b.png'];
  const assets = names.map((name) => ({ name, assetName: name }));
  await mkdir(join(folder, project, 'assets'), { recursive: true });
  await writeFile(join(folder, project, 'assets.json'), JSON.stringify(assets));
  await Promise.all(names.map((name) => writeFile(join(folder, project, 'assets', name), name)));

  const joined = Buffer.from(names.join('_')).toString('base64');
  const { body } = await get(`/asset/${project}/get-zip-url/${joined}`);
  const archive = await server.inject(
    new URL(body['dlUrl']).pathname + new URL(body['dlUrl']).search,
  );
  expect(Object.keys(unzipSync(archive.rawPayload)).sort()).toEqual([...names].sort());
});

it('plays the switches of a test and remembers what was asked', async () => {
  // Both switches match each POST, and each is good for one time. The first post meets the 500,
  // the second the 503, and the third goes through.
  await server.inject({
    method: 'PUT',
    url: '/journal/switches',
    payload: [
      { path: '/back-end', method: 'POST', status: 500, times: 1 },
      { path: '/back-end', method: 'POST', lateStatus: 503, times: 1 },
    ],
  });
  const url = `/back-end/${project}/customer`;
  const post = () => server.inject({ method: 'POST', url, payload: { name: 'Ann' } });
  const answers = [await post(), await post(), await post()];
  expect(answers.map(({ statusCode }) => statusCode)).toEqual([500, 503, 200]);
  // Three posts leave two documents, so one of the failures came after its document was stored. A
  // client that repeats such a request stores it twice.
  expect((await server.inject(url)).json()).toHaveLength(2);
  const journal = (await server.inject('/journal')).json() as JournalEntry[];
  // The slice leaves aside what was asked after the three posts, such as the GET above.
  expect(journal.slice(0, 3).map(({ body }) => body)).toEqual(Array(3).fill({ name: 'Ann' }));
});

// The client sees the same in both cases, a fetch that rejects. Only the count afterwards tells
// whether the request took effect.
it.each([
  { lostRequest: true, kept: 0 },
  { lostReply: 'whole', kept: 1 },
])('loses a request: $lostRequest, or its answer: $lostReply', async ({ kept, ...fault }) => {
  const address = await server.listen({ port: 0 });
  await server.inject({
    method: 'PUT',
    url: '/journal/switches',
    payload: [{ path: '/back-end', times: 1, ...fault }],
  });
  const url = `${address}/back-end/${project}/customer`;
  await expect(fetch(url, { method: 'POST', body: new FormData() })).rejects.toThrow();
  // The POST has used up the one time of the switch, so this request gets its answer.
  expect(await (await fetch(url)).json()).toHaveLength(kept);
});

it('loses the second half of an answer', async () => {
  const address = await server.listen({ port: 0 });
  await server.inject({
    method: 'PUT',
    url: '/journal/switches',
    payload: [{ path: '/back-end', lostReply: 'half' }],
  });
  const answer = await fetch(`${address}/back-end/${project}/customer`);
  // The full answer would be the empty list, "[]", hence the length of 2. Status and headers
  // arrive before the connection breaks, so fetch itself succeeds and only reading the text
  // rejects.
  expect([answer.status, answer.headers.get('content-length')]).toEqual([200, '2']);
  await expect(answer.text()).rejects.toThrow('terminated');
});
