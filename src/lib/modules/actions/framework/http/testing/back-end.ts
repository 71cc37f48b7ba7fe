import { Blob as NodeBlob, File as NodeFile } from 'node:buffer';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import type { JournalEntry, Switch } from '../../../../../../../peers/journal';

/** The local back end during a test. */
interface BackEnd {
  /** The address of the documents of a project; "/visits" follows for a table. */
  url: string;
  /** What it was asked for, in order. */
  getRequests(): Promise<JournalEntry[]>;
  /** Makes matching requests go wrong until the end of the test. */
  play(change: Omit<Switch, 'path'>): Promise<unknown>;
}

/** Runs the local back end for the tests of the file; each begins with an empty journal. */
export function useBackEnd(): BackEnd {
  let address = '';
  let projectsFolder = '';
  let server: { listen(options: object): Promise<string>; close(): Promise<void> };

  beforeAll(async () => {
    // Node's fetch sends only its own form data and blobs, not those of the simulated browser.
    const form = await new Response(new URLSearchParams()).formData();
    vi.stubGlobal('FormData', form.constructor);
    vi.stubGlobal('Blob', NodeBlob);
    vi.stubGlobal('File', NodeFile);
    // A name that is put together keeps the server out of the bundle of the test.
    const peers = `${process.cwd()}/peers`;
    const { createPeers } = await import(/* @vite-ignore */ `${peers}/server.ts`);
    const { Journal } = await import(/* @vite-ignore */ `${peers}/journal.ts`);
    projectsFolder = await createProject();
    server = await createPeers({ dataFile: ':memory:', projectsFolder, journal: new Journal() });
    address = await server.listen({ port: 0 });
  });
  beforeEach(() => fetch(`${address}/journal`, { method: 'DELETE' }));
  afterAll(async () => {
    vi.unstubAllGlobals();
    await server.close();
    await rm(projectsFolder, { recursive: true });
  });

  return {
    get url() {
      return `${address}/back-end/test`;
    },
    getRequests: async () => (await fetch(`${address}/journal`)).json(),
    play: (change) =>
      fetch(`${address}/journal/switches`, {
        method: 'PUT',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify([{ ...change, path: '/back-end/test' }]),
      }),
  };
}

/** A project with no more than the table "visits". */
async function createProject(): Promise<string> {
  const folder = await mkdtemp(`${tmpdir()}/projects-`);
  const tables = { visits: { name: 'visits', fields: [{ name: 'name', type: 'TEXT' }] } };
  const settings = { databaseManager: { class: 'DatabaseManager', object: { tables } } };
  await mkdir(`${folder}/test`);
  await writeFile(`${folder}/test/project.json`, '{}');
  await writeFile(`${folder}/test/global-config.json`, JSON.stringify({ object: settings }));
  return folder;
}
