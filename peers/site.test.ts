/*
 * Checks the server of a built application against a tiny build: one page and one environment,
 * written once and only read by the tests. Each test creates a site of its own and asks it through
 * inject. The headers of a request decide between page and 404, and which host the environment
 * names.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';
import { createSite } from './site.ts';

let folder: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'site-'));
  await writeFile(join(folder, 'index.html'), 'the application');
  // The first address is the very text that createSite replaces. The other one has to come through
  // unchanged.
  const environment = { configUrl: 'http://localhost:4300', other: 'http://elsewhere.example' };
  await writeFile(join(folder, 'environment.json'), JSON.stringify(environment));
});

afterAll(() => rm(folder, { recursive: true }));

// "v1.2" looks like a file with an ending, so the accept header decides. A script that is gone
// must not be answered with the page.
it.each([
  { url: '/main/dynamic-page/v1.2', accept: 'text/html,*/*', status: 200 },
  { url: '/chunk-of-an-older-build.js', accept: '*/*', status: 404 },
])('answers $url with $status', async ({ url, accept, status }) => {
  const site = await createSite(folder, 4300);
  expect((await site.inject({ url, headers: { accept } })).statusCode).toBe(status);
});

it('names the peers by the address that they have behind a proxy', async () => {
  const site = await createSite(folder, 4300, {}, null, 'https://config.example');
  const environment = (await site.inject('/environment.json')).json();
  expect(environment.configUrl).toBe('https://config.example');
});

it('names the peers by the host of the page, compressed', async () => {
  const settings = { defaultLoadingCodeMode: 'webLoading', installation: { liveCode: 'live1234' } };
  const site = await createSite(folder, 4300, settings);
  const answer = await site.inject({
    url: '/environment.json',
    headers: { host: 'desk:4200', 'accept-encoding': 'gzip, br' },
  });
  // Decompressing fails on anything but Brotli, so this also shows that br is chosen although gzip
  // is named first. Of the host desk:4200 only the name stays, and the port becomes 4300.
  expect(JSON.parse(brotliDecompressSync(answer.rawPayload).toString())).toEqual({
    ...settings,
    configUrl: 'http://desk:4300',
    other: 'http://elsewhere.example',
  });
});
