/*
 * Tests the server through injected requests, as designers and players send them, without opening
 * a port. Before each test the server starts on a fresh copy of the sample projects with a
 * database in memory, so that pushes, tags and changed files don't reach the next test. Most tests
 * push an edit and then load the configuration as a player does: first the information that names
 * a commit, then the document of that commit. Comparing these commit ids and page routes shows
 * which branches and tags an edit has reached.
 */
import { unzipSync } from 'fflate';
import type { FastifyInstance } from 'fastify';
import { cp, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createPeers } from '../server.ts';
import { ProjectFiles } from './project-files.ts';

const code = 'maintenance01';
const designer = `Basic ${Buffer.from('designer:Drawing-1').toString('base64')}`;

let folder: string;
let server: FastifyInstance;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'designer-'));
  // Copied because some tests rewrite `translations.json` or add older assets, which must not end
  // up in the sample projects themselves.
  await cp(join(import.meta.dirname, '../projects'), folder, { recursive: true });
  // With the review of files, as `npm start` has it.
  server = await createPeers({ dataFile: ':memory:', projectsFolder: folder, reviewsFiles: true });
});

afterEach(async () => {
  // Restored here rather than at the end of the build test, so that a failure halfway through it
  // leaves no fake clock to the tests that follow.
  vi.useRealTimers();
  await server.close();
  await rm(folder, { recursive: true });
});

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** Sends what the designer does, and answers the status with the JSON body. */
async function send(method: Method, url: string, payload?: object, authorization = designer) {
  const headers = { authorization, 'content-type': 'application/json' };
  const answer = await server.inject({ method, url, payload, headers });
  // `json()` throws when the body is something else, so tests that fetch pictures or archives call
  // `server.inject` themselves.
  return { status: answer.statusCode, body: answer.json() };
}

async function get(url: string) {
  return (await send('GET', url)).body;
}

/**
 * The route tells pages apart: pushing a known route replaces that page, a new one is appended.
 * The text lets two versions of a page differ.
 */
const page = (route: string, text = '') => ({ class: 'PageBasic', object: { route, text } });

/**
 * Makes one commit of each argument and sends them in a single request. They carry neither ids nor
 * a base commit, so the tests of repeated and outdated pushes build their own bodies.
 */
function push(branch: string, ...impactedConfigs: object[]) {
  const commits = impactedConfigs.map((impactedConfig) => ({ impactedConfig, message: 'an edit' }));
  return send('POST', `/config/${code}/save-config/${branch}`, { commits, groupNote: 'a note' });
}

/** The version that a player loads. */
async function load(information: string, project = code) {
  // `information` is the path after the project code and may end in a query. Both requests use the
  // same code, so with a redirected code the second one has to work under it too.
  const { configCommitId } = await get(`/config/${project}/${information}`);
  const { configRaw } = await get(`/config/${project}/get-config-by-commit/${configCommitId}`);
  const routes = configRaw.pages.map(({ object }: ReturnType<typeof page>) => object.route);
  return { configCommitId, configRaw, routes };
}

it.each([
  ['no token', ''],
  ['an old or forged one', 'x.y.z'],
])('refuses designers with %s, and nobody else', async (_, token) => {
  for (const url of ['/project/get-all', `/git/${code}/get-all-branches`, `/tag/${code}/get-all`]) {
    expect((await send('GET', url, undefined, token)).status).toBe(401);
  }
  // Sent without any authorization header, which players don't have.
  const player = await server.inject(`/config/${code}/get-config-info-prod/PROD`);
  expect(player.statusCode).toBe(200);
});

it('delivers pushed edits to the players of the branch and its tag, and to no others', async () => {
  const before = await load('get-config-info-prod/PROD');
  const home = before.configRaw.pages[0];
  // Puts one new key before the existing ones and one after them, out of alphabetical order. The
  // comparison of JSON texts below then fails if the server sorts or regroups keys, which
  // `toEqual` would not notice.
  const changed = { class: home.class, object: { zebra: 1, ...home.object, apple: 2 } };
  // Two commits in one push: the first replaces the home page, the second adds a page and deletes
  // another.
  const status = await push(
    'dev',
    { pages: [changed] },
    { pages: [page('new')], deletedRoutes: ['help'] },
  );
  expect(status.status).toBe(200);

  const dev = await load('get-config-info-config/dev');
  // The replaced page keeps its place, `help` is gone and `new` comes last.
  expect(dev.routes).toEqual([...before.routes.filter((route: string) => route !== 'help'), 'new']);
  expect(JSON.stringify(dev.configRaw.pages[0])).toBe(JSON.stringify(changed));
  expect((await load('get-config-info-prod/DEV')).configCommitId).toBe(dev.configCommitId);
  expect(await load('get-config-info-prod/PROD')).toEqual(before);
  // Both edits are commits of their own, on top of the commit that PROD still gives. So `dev`
  // began where the players of PROD are.
  expect(await get(`/git/${code}/get-last-commits/dev`)).toEqual([
    { commitId: dev.configCommitId, message: 'an edit', notes: 'a note' },
    expect.objectContaining({ message: 'an edit' }),
    expect.objectContaining({ commitId: before.configCommitId }),
  ]);
});

it('takes a push again whose answer was lost, also after a colleague pushed', async () => {
  const url = `/config/${code}/save-config/dev`;
  const body = { commits: [{ id: 'edit-1', impactedConfig: { pages: [page('new', 'first')] } }] };
  await send('POST', url, body);
  await push('dev', { pages: [page('new', 'of a colleague')] });
  const { configCommitId } = await load('get-config-info-config/dev');
  // The repeated edit has to be recognized by its id. The answer names the colleague's commit, the
  // newest of the branch, and not the one that the first attempt made. Applying the edit again
  // would put `first` over the colleague's text and give another commit id.
  expect(await send('POST', url, body)).toEqual({
    status: 200,
    body: { body: { commitId: configCommitId } },
  });

  // A push that changes nothing leaves the branch on its commit, just as `Commits.add` answers the
  // parent for an equal document.
  const same = { pages: [page('new', 'of a colleague')] };
  await push('dev', same);
  expect((await load('get-config-info-config/dev')).configCommitId).toBe(configCommitId);
});

it('refuses edits that were made on an older commit, but for those that it took', async () => {
  const url = `/config/${code}/save-config/dev`;
  const { configCommitId: baseCommitId } = await load('get-config-info-config/dev');
  // Joins the names with "+" into one id, so `commitOf('one', 'two')` is the commit `one+two` with
  // the pages `one` and `two`.
  const commitOf = (...ids: string[]) => ({
    id: ids.join('+'),
    impactedConfig: { pages: ids.map((id) => page(id)) },
  });
  const pushOlder = (...commits: object[]) => send('POST', url, { commits, baseCommitId });
  expect((await pushOlder(commitOf('one', 'two'))).status).toBe(200);
  // The base is outdated by now, but both parts of `one+two` were taken before. They pass although
  // they come as separate commits and in another order.
  expect((await pushOlder(commitOf('two'), commitOf('one'))).status).toBe(200);
  const refusal = { status: 409, body: { errorCode: 'BranchMovedException' } };
  // `two+three` is refused like `three` alone: one part that is new is enough.
  for (const commit of [commitOf('three'), commitOf('two', 'three')]) {
    expect(await pushOlder(commit)).toMatchObject(refusal);
  }
  const newest = await load('get-config-info-config/dev');
  expect(newest.routes).not.toContain('three');
  // The same edit passes once it names the newest commit as its base, so the refusal concerned the
  // base and not the edit.
  const body = { commits: [commitOf('three')], baseCommitId: newest.configCommitId };
  expect((await send('POST', url, body)).status).toBe(200);
});

it('keeps "master" as the files are, and follows them on branches that nobody pushed to', async () => {
  expect((await push('master', { pages: [page('new')] })).status).toBe(409);
  // Changed on disk while the server runs. Nothing was pushed to `dev`, the push above having been
  // refused for `master`, so the next load must show the new text without a restart.
  const file = join(folder, code, 'translations.json');
  const text = (await readFile(file, 'utf8')).replace('New visit', 'Plan a visit');
  await writeFile(file, text);
  const { configRaw } = await load('get-config-info-config/dev');
  expect(JSON.stringify(configRaw.translations)).toContain('Plan a visit');
});

it('gives the back end the columns of pushed settings, and says so', async () => {
  const { configRaw } = await load('get-config-info-config/dev');
  const { globalConfig } = configRaw;
  const migration = {
    id: '20990101-080000',
    type: 'addColumn',
    tableName: 'visit',
    fields: [{ name: 'floor', type: 'TEXT' }],
  };
  // Extends the settings as they were loaded and pushes them back whole, with the migration filed
  // under its own id.
  globalConfig.object.databaseManager.object.migrations[migration.id] = migration;
  expect((await push('dev', { globalConfig })).body).toMatchObject({
    body: { backEndFollows: true },
  });
  // Sends a row with the new column at once, to the server that is already running. The value
  // comes back below only if the push really extended the table.
  const answer = await server.inject({
    method: 'POST',
    url: `/back-end/${code}/visit`,
    payload: { floor: '3e' },
  });
  const { documents } = await get(`/back-end/${code}/visit/documents`);
  expect(answer.json().api_id).toBe(documents.at(-1).api_id);
  expect(documents.at(-1).floor).toBe('3e');
});

it('has a tag follow its branch until it names a commit, and follow again when it names the branch', async () => {
  // Read anew before the later saves, since `save` sends the whole entry and an old copy would
  // undo the change before it.
  const list = async () =>
    (await get(`/tag/${code}/get-all`)).find(({ id }: { id: string }) => id === 'DEV');
  const save = (change: object) => send('PUT', `/tag/${code}/update`, change);
  // Answers the route of the last page that DEV delivers: the one just pushed while the tag
  // follows its branch, an earlier one while it is held at a commit.
  const pushAndLoad = async (route: string) => {
    await push('dev', { pages: [page(route)] });
    return (await load('get-config-info-prod/DEV')).routes.at(-1);
  };
  const listed = await list();
  expect(listed.configCommitId).toBe('dev');
  await push('dev', { pages: [page('first')] });
  const { configCommitId } = await load('get-config-info-config/dev');
  // Sends `dev` back as the commit, as it was listed. A save that turned the branch into its
  // current commit would hold the tag at `first`, and the next check would fail.
  await save({ ...listed, displayName: 'Trial' });
  expect(await pushAndLoad('second')).toBe('second');
  // Holds the tag at the commit of `first`, so the push of `third` moves the branch but not what
  // DEV delivers.
  await save({ ...(await list()), configCommitId });
  expect(await pushAndLoad('third')).toBe('first');
  await save({ ...(await list()), configCommitId: 'dev' });
  expect(await pushAndLoad('fourth')).toBe('fourth');
  // After three saves nothing but the display name differs, so following and holding leave no
  // trace in the entry.
  expect(await list()).toEqual({ ...listed, displayName: 'Trial' });
});

it('starts branches, whatever their names hold', async () => {
  const name = 'équipe/été 2';
  // Encodes the parts but keeps the slash between them, since the branch name is the open end of
  // the path. The list must show the name decoded.
  const path = name.split('/').map(encodeURIComponent).join('/');
  await send('POST', `/git/${code}/create-branch/${path}`, {});
  expect(await get(`/git/${code}/get-all-branches`)).toEqual({ branches: ['master', name, 'dev'] });
  await push(path, { pages: [page('new')] });
  // Creating a branch that exists succeeds and must not reset it: the page pushed before is still
  // there below.
  expect((await send('POST', `/git/${code}/create-branch/${path}`, {})).status).toBe(200);
  expect((await load(`get-config-info-config/${path}`)).routes).toContain('new');
});

it('makes a project that can be designed at once, and no second one of its code', async () => {
  // Takes the newest version. There is at least one, as `CodeVersions.list` ends with the version
  // that applications carry.
  const [codeVersion] = await get('/js-code-version/get-all');
  const attribute = (S: string) => ({ S });
  const create = (projectCode: string) =>
    send('POST', '/v2/project/create', {
      TableName: 'tavlo-app-project',
      Item: {
        code: attribute(projectCode),
        name: attribute('Flights'),
        description: attribute('-'),
        codeVersion: attribute(codeVersion.id),
      },
    });
  const configRaw = { pages: [page('login')] };

  // The second request may fail, so the first one may come again until it worked.
  expect([(await create('flights')).status, (await create('flights')).status]).toEqual([200, 200]);
  expect((await send('PUT', '/v2/project/flights/config', { configRaw })).status).toBe(200);
  // Now that the project has a configuration, creating it again is a conflict, as it is for a
  // project that came with the files.
  expect([(await create('flights')).status, (await create(code)).status]).toEqual([409, 409]);
  expect((await load('get-config-info-config/master', 'flights')).routes).toEqual(['login']);

  // Its branches begin with what was pushed last to any of them.
  const commits = [{ impactedConfig: { pages: [page('new')] } }];
  await send('POST', '/git/flights/create-branch/first', {});
  await send('POST', '/config/flights/save-config/first', { commits });
  await send('POST', '/git/flights/create-branch/second', {});
  const { routes } = await load('get-config-info-config/second', 'flights');
  expect(routes).toEqual(['login', 'new']);
  expect(await get('/project/get-all')).toContainEqual({
    code: 'flights',
    name: 'Flights',
    description: '-',
  });
});

/**
 * Has no `configCommitId`, which the test adds. `carried` is the id of the code version that is
 * listed even when none is published.
 */
const newTag = {
  id: 'tag-1',
  displayName: 'Test',
  technicalName: 'TEST',
  codeVersionId: 'carried',
  databaseInstanceName: 'TEST',
  globalValues: [{ key: '%%company%%', value: 'Test' }],
};

it('gives devices the commit and the values of their tag, and refuses one that leads nowhere', async () => {
  await push('dev', { pages: [page('new')] });
  const { configCommitId } = await load('get-config-info-config/dev');
  const saveTag = (id: string, commit: string) =>
    send('POST', `/tag/${code}/create`, { ...newTag, id, configCommitId: commit });
  // The text names neither a branch nor a commit. The next request uses the same tag id and
  // succeeds, so the refused one stored nothing.
  expect((await saveTag('tag-1', 'a typing mistake')).status).toBe(400);
  expect((await saveTag('tag-1', configCommitId)).status).toBe(200);
  // Differs from the first tag by its id alone, so the conflict comes from what the two share.
  // Both would answer to TEST in the address below.
  expect((await saveTag('tag-2', configCommitId)).status).toBe(409);

  const information = `/config/${code}/get-config-info-prod/TEST`;
  expect(await get(information)).toMatchObject({
    configCommitId,
    databaseInstanceName: 'TEST',
    globalValues: newTag.globalValues,
  });
  await send('DELETE', `/tag/${code}/delete/tag-1`);
  expect((await send('GET', information)).status).toBe(404);
});

it('redirects the players of some versions, also from a code that is no project', async () => {
  // Sends versions 1 to 3 of a player that asks for PROD of `rounds` to the tag DEV of this
  // project. No project has the code `rounds`.
  const redirection = {
    id: 'redirection-1',
    simulatedProjectName: 'Old rounds',
    startVersion: 1,
    endVersion: 3,
    simulatedProjectCode: 'rounds',
    simulatedProjectTagName: 'PROD',
    redirectToTagId: 'DEV',
    redirectToTagName: 'DEV',
  };
  await send('POST', `/redirection/${code}/create`, redirection);
  const { status, body } = await send('DELETE', `/tag/${code}/delete/DEV`);
  expect([status, body.message]).toEqual([409, 'the redirection "Old rounds" leads to it']);
  const ask = (version: number) =>
    send('GET', `/config/rounds/get-config-info-prod/PROD?appVersion=${version}`);
  // Version 4 lies just outside the range and finds nothing, while 3 is still inside, as both ends
  // count. The answer keeps the code and tag that the player asked for, but takes the database
  // name from DEV.
  expect((await ask(4)).status).toBe(404);
  expect((await ask(3)).body).toMatchObject({
    projectCode: 'rounds',
    tag: 'PROD',
    name: 'Old rounds',
    databaseInstanceName: 'DEV',
  });
  expect((await load('get-config-info-prod/PROD?appVersion=2', 'rounds')).routes).toContain('home');
  const { dlUrl } = await get(`/asset/rounds/get-zip-url/${btoa('round.png')}`);
  // The address comes with its host, and `inject` needs the path alone. The same cut is made for
  // the addresses of files further down.
  const archive = await server.inject(dlUrl.slice(dlUrl.indexOf('/asset')));
  expect(Object.keys(unzipSync(archive.rawPayload))).toEqual(['round.png']);
});

it('goes back to the version before a push, and to one that was saved by hand', async () => {
  const saved = `/v2/project/${code}`;
  await push('dev', { pages: [page('first')] });
  await send('POST', `/git/${code}/add-tag`, { branchName: 'dev', tagName: 'by hand' });
  const { configRaw } = await load('get-config-info-config/dev');
  const { config } = (
    await send('PUT', `${saved}/config`, {
      config: configRaw,
      type: 'user',
      versionName: 'by hand',
    })
  ).body;
  await push('dev', { pages: [page('second')] });
  await push('dev', { pages: [page('third')] });

  const newest = async () => (await load('get-config-info-config/dev')).routes.at(-1);
  // The first entry of the automatic versions is the state before the last push, which ends with
  // `second`.
  const [beforeThird] = await get(`${saved}/config/list?type=auto`);
  // Goes back one push with `beforeThird` and then to the version saved by hand, which was made
  // before `second` and `third` and so ends with `first`.
  for (const [configId, route] of [
    ['', 'third'],
    [beforeThird.id, 'second'],
    [config.id, 'first'],
  ]) {
    expect((await send('PUT', `${saved}/changepointer`, { configId })).status).toBe(200);
    expect(await newest()).toBe(route);
  }

  await send('PUT', `${saved}/tag/set-config`, { configId: config.id, tagId: 'PROD' });
  expect((await load('get-config-info-prod/PROD')).routes.at(-1)).toBe('first');
  expect(await get(`${saved}/config/list?type=user`)).toMatchObject([
    { name: 'by hand', tag: 'PROD' },
  ]);
  await send('DELETE', `${saved}/config`, { configId: config.id });
  expect(await get(`${saved}/config/list?type=user`)).toEqual([]);
  // The second deletion must answer 404, which shows that the first one removed the tag.
  const deleteTag = () =>
    send('DELETE', `${saved}/config-git?option=DELETETAG&tag=by%20hand&branchName=dev`);
  expect([(await deleteTag()).status, (await deleteTag()).status]).toEqual([200, 404]);
});

it('saves a version once, however often it is sent, and again with another description', async () => {
  const saved = `/v2/project/${code}`;
  const { configRaw: config } = await load('get-config-info-config/dev');
  for (const versionDescription of ['before', 'before', 'after']) {
    await send('PUT', `${saved}/config`, { config, versionName: 'v1', versionDescription });
  }
  // An object as description is refused. The list below still has two entries, newest first: the
  // repeated `before` added none, and neither did this.
  const damaged = { config, versionName: 'v1', versionDescription: {} };
  expect((await send('PUT', `${saved}/config`, damaged)).status).toBe(400);
  expect(await get(`${saved}/config/list?type=user`)).toMatchObject([
    { description: 'after' },
    { description: 'before' },
  ]);
});

it('goes back to a saved version on its own branch, whatever other versions are called', async () => {
  const saved = `/v2/project/${code}`;
  await send('POST', `/git/${code}/create-branch/other`, {});
  // Both branches get a git tag and a saved version called `v1`, so the name can't tell which
  // version is meant. The id that this answers can.
  const save = async (branchName: string) => {
    await push(branchName, { pages: [page(`of ${branchName}`)] });
    await send('POST', `/git/${code}/add-tag`, { branchName, tagName: 'v1' });
    const { configRaw: config } = await load(`get-config-info-config/${branchName}`);
    const version = { config, type: 'user', versionName: 'v1', branchName };
    return (await send('PUT', `${saved}/config`, version)).body.config.id;
  };
  await save('dev');
  const configId = await save('other');
  // Moves `other` past its saved version, so that going back has a visible effect. `dev` must keep
  // its own page.
  await push('other', { pages: [page('later')] });
  expect((await send('PUT', `${saved}/changepointer`, { configId })).body).toEqual({
    branch: 'other',
  });
  const newest = async (branch: string) =>
    (await load(`get-config-info-config/${branch}`)).routes.at(-1);
  expect([await newest('dev'), await newest('other')]).toEqual(['of dev', 'of other']);
});

it('keeps sent files under names of its own, and packs them for players', async () => {
  // `Assets.add` strips the extension to letters and digits, so `../p.n_g` becomes `png`, and it
  // takes the stem from a hash of the id. The stored name therefore holds no slash and no "_", the
  // sign that joins names in a player's request.
  const file = {
    id: 'a/b',
    file: btoa('picture'),
    contentType: 'image/png',
    extension: '../p.n_g',
  };
  await send('POST', `/asset/${code}/create`, file);
  await send('POST', `/asset/${code}/create`, file);
  const entries = await get(`/asset/${code}/get-all`);
  // One file from the project's folder and one that was sent, although it was sent twice. Files
  // from the folder are listed first, so the sent one is at index 1.
  expect(entries).toHaveLength(2);
  const { assetName, serverUr } = entries[1];
  expect(assetName).toMatch(/^[a-z0-9]+\.[a-z0-9]+$/);
  const shown = await server.inject(serverUr.slice(serverUr.indexOf('/asset')));
  expect([shown.body, shown.headers['content-type']]).toEqual(['picture', 'image/png']);

  const { dlUrl } = await get(`/asset/${code}/get-zip-url/${btoa(`round.png_${assetName}`)}`);
  const archive = await server.inject(dlUrl.slice(dlUrl.indexOf('/asset')));
  expect(Object.keys(unzipSync(archive.rawPayload))).toEqual(['round.png', assetName]);

  await send('DELETE', `/asset/${code}/delete/${assetName}`);
  expect(await get(`/asset/${code}/get-all`)).toHaveLength(1);
});

it.each([
  ['SUCCEEDED', ''],
  ['FAILED', 'fail'],
])('takes a test build through its phases until it has %s', async (end, coreCommitId) => {
  // Fakes the date alone. The timers stay real, so that nothing that waits on them while a request
  // is answered gets stuck.
  vi.useFakeTimers({ toFake: ['Date'] });
  const launch = { tag: 'DEV', coreCommitId, tests: { scenarios: [] } };
  const { build } = (await send('POST', `/test/${code}/launch`, launch)).body;
  const update = async () => get(`/test/${code}/get-build-data/${build.id.split(':')[1]}`);
  expect(build).toMatchObject({ buildStatus: 'IN_PROGRESS', currentPhase: 'QUEUED' });
  // The phase depends on the time since the launch: `INSTALL` after 30 seconds, `COMPLETED` after
  // 60. Nothing has to happen on the server in between.
  vi.advanceTimersByTime(30_000);
  expect(await update()).toMatchObject({ buildStatus: 'IN_PROGRESS', currentPhase: 'INSTALL' });
  vi.advanceTimersByTime(30_000);
  expect(await update()).toMatchObject({ buildStatus: end, currentPhase: 'COMPLETED' });
});

it('gives phones what a designer edits live', async () => {
  const slot = `/config/${code}/save-config-live/live1234`;
  const information = `/config/${code}/get-config-info-live/live1234`;
  const change = `/config/${code}/get-config-live/live1234`;
  expect((await send('GET', information)).status).toBe(404);
  // A body without `impactedConfig` is no commit, so it is refused here. Whole configurations go
  // to the address that ends in `/full`.
  expect((await send('POST', slot, { pages: [] })).status).toBe(400);

  const whole = { globalConfig: {}, pages: [page('a', 'old'), page('b', 'old')], css: {} };
  const commits = ['newer', 'newest'].map((text) => ({
    branchName: 'b',
    impactedConfig: { pages: [page('b', text)] },
  }));
  await send('POST', `${slot}/full`, whole);
  await send('POST', slot, commits[0]);
  const { lastLiveId, beforeLastLiveId } = await get(information);
  // Compared as numbers, because as texts "10" would come before "9".
  expect(Number(lastLiveId)).toBeGreaterThan(Number(beforeLastLiveId));

  // The ids form a chain: the newest of before is now the one before the newest. Asking with an id
  // gives the change that has this id, not those after it.
  await send('POST', slot, commits[1]);
  expect((await get(information)).beforeLastLiveId).toBe(lastLiveId);
  // The phone that heard of the first commit misses none of them.
  expect(await get(`${change}?lastLiveId=${lastLiveId}`)).toEqual({
    type: 'part',
    commit: commits[0],
  });
  // The whole configuration has the live commits worked in: page `b` has the text of the last one,
  // page `a` is untouched.
  expect(await get(`${change}/full`)).toEqual({
    projectCode: code,
    configRaw: { ...whole, pages: [page('a', 'old'), page('b', 'newest')] },
  });

  // Sending everything again is a change with an id of its own, but asking for it gives the whole
  // configuration and no commit.
  await send('POST', `${slot}/full`, whole);
  const { lastLiveId: newest } = await get(information);
  expect(await get(`${change}?lastLiveId=${newest}`)).toEqual({
    type: 'full',
    configRaw: whole,
  });
});

it('hands over what older projects keep elsewhere', async () => {
  const older = join(folder, code, 'older-assets/img');
  await mkdir(older, { recursive: true });
  await writeFile(join(older, 'logo.png'), 'logo');
  const css = [{ className: 'title', webValue: '{color:red}' }];
  await writeFile(join(folder, code, 'older-css.json'), JSON.stringify(css));
  const { configCommitId } = await get(`/config/${code}/get-config-info-prod/PROD`);
  expect((await get(`/config/${code}/get-config-by-commit/${configCommitId}`)).css).toEqual(css);

  const { assets } = await get(`/dev/v2/project/${code}/config?tag=DEV`);
  expect(assets).toEqual([{ name: 'img/logo.png' }]);
  const copy = (sourceKey: string) =>
    send('PUT', '/dev/utils/copy-s3-file', { sourceKey, destinationKey: `${code}/img/new.png` });
  // Leads out of the folder of older assets, to a file beside it, and must be answered like a file
  // that doesn't exist.
  expect((await copy(`${code}/../project.json`)).status).toBe(404);
  expect((await copy(`${code}/img/logo.png`)).status).toBe(200);
  // The copy answers to the last part of its destination, `new.png`, without the folder `img`.
  expect((await server.inject(`/dev/asset/${code}/get-one/new.png`)).body).toBe('logo');
});

it.each(['maintenance01', 'orders01'])(
  'can save edits of %s, whose ids are all different',
  async (code) => {
    const project = await new ProjectFiles(folder).read(code);
    const ids: string[] = [];
    // The reviver visits the values at any depth, which finds nested elements without knowing the
    // structure. It has to return them, since `JSON.parse` drops properties for which it gets
    // undefined.
    JSON.parse(project?.document ?? '', (_key, value) => {
      if (value?.class && value.object?.id) {
        ids.push(value.object.id);
      }
      return value;
    });
    // Keeps the ids that occurred earlier in the list: `a, b, a` leaves `a`. Comparing with an
    // empty list makes a failure name the duplicates.
    expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
  },
);
