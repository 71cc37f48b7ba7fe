import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Blob as NodeBlob, File as NodeFile } from 'node:buffer';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { createAction } from '#lib/actions/framework/testing/test-actions';
import { openDatabase, useDocuments } from '#lib/actions/submit-form/testing/test-documents';
import { run } from '#lib/actions/submit-form/testing/test-documents';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration, Migrations } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { SyncService } from '#lib/synchronisation/sync.service';
import type { JournalEntry, Switch } from '../../../../../peers/journal';

/** The tables of the back end, as its own users reach them. */
interface BackEndTables {
  all(table: string): DocumentRecord[];
  insert(table: string, values: DocumentRecord): number;
  update(table: string, key: number, values: DocumentRecord): void;
  remove(table: string, key: number): void;
  /** Brings them up to date with another version of the project. */
  follow(schema: { migrations: Migrations }): void;
}

export interface TestBackEnd {
  /** How many seconds its clock is ahead of the device. */
  clockLead: number;
  tables: BackEndTables;
  /** What it was asked for since the last call. */
  takeRequests(): Promise<JournalEntry[]>;
  /** Makes matching requests go wrong until the next call. */
  play(...changes: Partial<Switch>[]): Promise<unknown>;
}

const CODE = 'test';

/** Runs the local back end with the tables of these migrations, and a new device for each test. */
export function useSynchronisation(...migrations: Migration[]): TestBackEnd {
  // Each test starts a back end, which takes its time on a busy machine.
  vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });
  const backEnd = { clockLead: 0 } as TestBackEnd;
  let folder: string;
  let address: string;
  let taken: number;
  let server: { listen(options: object): Promise<string>; close(): Promise<void> };

  beforeEach(async () => {
    const form = await new Response(new URLSearchParams()).formData();
    vi.stubGlobal('FormData', form.constructor);
    vi.stubGlobal('Blob', NodeBlob);
    vi.stubGlobal('File', NodeFile);
    TestBed.configureTestingModule({ providers: [provideHttpClient()] });
    folder = await mkdtemp(`${tmpdir()}/synchronisation-`);
    await writeProject(folder, migrations);
    backEnd.clockLead = 0;
    taken = 0;
    // Names that are put together keep the server out of the bundle of the test.
    const peers = `${process.env.PEERS ?? process.cwd()}/peers`;
    const load = (name: string) => import(/* @vite-ignore */ `${peers}/${name}.ts`);
    const { BackEnd } = await load('back-end/back-end');
    const { ProjectFiles } = await load('configuration/project-files');
    const { Journal } = await load('journal');
    const { createPeers } = await load('server');
    const projects = new BackEnd(new ProjectFiles(folder), {
      now: () => Date.now() + backEnd.clockLead * 1000,
      firstKey: 1,
    });
    server = await createPeers({
      dataFile: ':memory:',
      projectsFolder: folder,
      backEnd: projects,
      journal: new Journal(),
    });
    address = await server.listen({ port: 0 });
    backEnd.tables = (await projects.open(CODE)).tables;
  });

  useDocuments(...migrations);

  beforeEach(async () => {
    StaticConfig.config.globalConfigDecoded = StaticDecoder.createClass('ProjectGlobalConfig', {
      databaseManager: StaticConfig.databaseManager,
      apiBaseUrl: `${address}/back-end/${CODE}/`,
    });
    StaticServiceAccessor.setService('syncService', TestBed.inject(SyncService));
    await openDatabase();
  });

  afterEach(async () => {
    vi.unstubAllGlobals();
    await server.close();
    await rm(folder, { recursive: true });
  });

  return Object.assign(backEnd, {
    takeRequests: async () => {
      const entries = (await (await fetch(`${address}/journal`)).json()) as JournalEntry[];
      const since = taken;
      taken = entries.length;
      return entries.slice(since);
    },
    play: (...changes: Partial<Switch>[]) =>
      fetch(`${address}/journal/switches`, {
        method: 'PUT',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify(changes.map((change) => ({ path: '/back-end/', ...change }))),
      }),
  });
}

/** The settings of a table as the local back end wants them. */
export function table(name: string, settings: object = {}): object {
  return {
    name,
    pullSuffix: `${name}/documents`,
    postSuffix: name,
    putSuffix: `${name}/`,
    ...settings,
  };
}

/** Runs one synchronisation of these tables to its end. */
export async function synchronize(tables: object[], values: object = {}): Promise<ActionReport> {
  const [report] = await run('Synchronization', {
    username: "'ann'",
    password: "'secret'",
    tables,
    ...values,
  });
  return report;
}

export { createAction };

async function writeProject(folder: string, migrations: Migration[]): Promise<void> {
  const byId = Object.fromEntries(migrations.map((migration) => [migration.id, migration]));
  const databaseManager = { object: { migrations: byId } };
  await mkdir(`${folder}/${CODE}`);
  await writeFile(`${folder}/${CODE}/project.json`, '{}');
  await writeFile(
    `${folder}/${CODE}/global-config.json`,
    JSON.stringify({ object: { databaseManager } }),
  );
}
