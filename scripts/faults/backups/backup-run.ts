/*
 * Plays one scenario drawn from a seed: devices work against a served back end, its folder is
 * copied, work goes on, the copy takes the folder's place, and after more work everything is
 * compared. Each change writes the expected name of its document into a map, and the comparison
 * holds that map against the back end and each device. Faults come through the journal until they
 * are switched off near the end; from then on a failed synchronisation ends the run. The history
 * collects the events of all these steps in order.
 */
import type { FastifyInstance } from 'fastify';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { StoredDocument } from '#lib/documents/document-types';
import { BackEnd } from '../../../peers/back-end/back-end.ts';
import type { BackEndDocument } from '../../../peers/back-end/documents.ts';
import { Journal } from '../../../peers/journal.ts';
import type { Switch } from '../../../peers/journal.ts';
import { createPeers } from '../../../peers/server.ts';
import type { Device } from '../device.ts';
import { Random } from '../random.ts';
import { getSynchronisation, SCHEMA, TABLES } from '../sample-tables.ts';
import type { TableName } from '../sample-tables.ts';
import type { Time } from '../time.ts';

const MINUTE = 60_000;
const FAULTS: Omit<Switch, 'path'>[] = [
  { lostRequest: true },
  { lostReply: 'whole' },
  { status: 500 },
];

/**
 * Two people work on a bad line while their back end is copied, breaks down and goes on with the copy. Each document
 * belongs to one of them: it must not come under the key of another one, and what only a device holds has to come back
 * with its next change.
 */
export class BackupRun {
  /** What happened, for those who look for the reason of a failure. */
  readonly history: string[] = [];
  private readonly random: Random;
  private readonly faults: Random;
  private readonly devices: readonly Device[];
  private readonly time: Time;
  private folder = '';
  private server!: FastifyInstance;
  private backEnd!: BackEnd;
  private port = 0;
  /**
   * Numbers both labels and names, so that no two of them are alike within a run.
   */
  private count = 0;
  private isFaulty = true;
  /** What each document says, by its label. */
  private readonly names = new Map<unknown, unknown>();

  constructor(seed: number, devices: readonly Device[], time: Time) {
    this.random = new Random(seed);
    // Requests come in any order, and must not change what people do.
    this.faults = new Random(-seed);
    this.devices = devices;
    this.time = time;
  }

  /** Fails when something got lost or mixed. */
  play(): Promise<void> {
    return this.time.during(async () => {
      this.folder = await mkdtemp(join(tmpdir(), 'backup-run-'));
      try {
        await this.playToEnd();
      } finally {
        // Also runs after a failure, so that the server is closed before its folder is removed.
        await this.stop();
        await rm(this.folder, { recursive: true });
      }
    });
  }

  private async playToEnd(): Promise<void> {
    const [data, backup] = ['data', 'backup'].map((name) => join(this.folder, name));
    await this.start(data);
    const apiBaseUrl = `http://localhost:${this.port}/back-end/faults/`;
    for (const device of this.devices) {
      await device.start({ migrations: Object.values(SCHEMA.migrations), apiBaseUrl });
    }
    await this.work();
    // The server keeps running meanwhile. What it receives after this point is missing once the
    // copy is back, though the devices remember having sent it.
    await cp(data, backup, { recursive: true });
    this.history.push('backup');
    await this.work();
    await this.stop();
    // Copying into a folder that exists would leave files there that are newer than the backup, so
    // it has to go first.
    await rm(data, { recursive: true });
    await cp(backup, data, { recursive: true });
    await this.start(data);
    this.history.push('restored');
    await this.work();
    await this.synchronizeAll();
    // Each device changes all documents of its own once more. This is the change that has to bring
    // back what the backup lacked. The rows of others are skipped, since a device holds these,
    // too.
    for (const [index, device] of this.devices.entries()) {
      for (const table of TABLES) {
        for (const row of (await device.read(table)).filter((row) => this.isOf(index, row))) {
          await this.change(device, table, row);
        }
      }
    }
    await this.synchronizeAll();
    this.isFaulty = false;
    // Two rounds are needed without faults: in the first, device 0 is done before device 1 sends
    // its changes, and gets them only in the second.
    await this.synchronizeAll();
    await this.synchronizeAll();
    await this.compare();
  }

  private async start(folder: string): Promise<void> {
    this.backEnd = new BackEnd(
      { schema: async () => SCHEMA, documents: async () => ({}) },
      { folder },
    );
    await this.backEnd.open('faults');
    this.server = await createPeers({
      dataFile: ':memory:',
      projectsFolder: import.meta.dirname,
      backEnd: this.backEnd,
      journal: new Journal((method, url) => this.chooseFault(method, url)),
    });
    const address = await this.server.listen({ host: 'localhost', port: this.port });
    // Port 0 lets the system choose a free one. Keeping the number makes the restored server
    // listen where the first did, as the devices are told the address only once.
    this.port = Number(new URL(address).port);
  }

  private async stop(): Promise<void> {
    // A connection still in use would hold up the closing.
    this.server.server.closeAllConnections();
    await this.server.close();
  }

  private async work(): Promise<void> {
    for (let step = this.random.between(4, 16); step > 0; step--) {
      await this.time.wait(this.random.between(0, 2 * MINUTE));
      const index = this.random.between(0, this.devices.length - 1);
      const device = this.devices[index];
      // Of 100 steps about 40 synchronise, 36 ask for a new document and 24 for a change to one of
      // the device's own.
      if (this.random.chance(0.4)) {
        await this.synchronize(index);
        continue;
      }
      const table = this.random.pick(TABLES);
      const rows = (await device.read(table)).filter((row) => this.isOf(index, row));
      const row = this.random.chance(0.6) ? undefined : this.random.pick(rows);
      // With the count at 4, device 0 gets the label "0 visit 5", and `change` then names it "6 of
      // 0 visit 5".
      await this.change(device, table, row, `${index} ${table} ${++this.count}`);
    }
  }

  private async change(
    device: Device,
    table: TableName,
    row: StoredDocument | undefined,
    label = '',
  ): Promise<void> {
    // The name repeats the label, so a name that has landed in another document shows up in the
    // comparison.
    const name = `${++this.count} of ${row?.['label'] ?? label}`;
    const after = await device.save(table, row ? { name } : { label, name }, row);
    // A later change overwrites the entry, so the map holds just the last name for each label.
    this.names.set(after['label'], name);
    this.history.push(`${after['label']} (${after['api_id']}) becomes ${name}`);
  }

  private chooseFault(method: string, url: string): Omit<Switch, 'path'> | undefined {
    // Once faults are off, nothing is drawn and the request gets undefined, which means no fault.
    const fault = this.isFaulty && this.faults.chance(0.15) ? this.faults.pick(FAULTS) : undefined;
    this.history.push(`${method} ${url} ${JSON.stringify(fault)}`);
    return fault;
  }

  private isOf(index: number, { label }: StoredDocument): boolean {
    // The space after the index matters: without it, device 1 would also own "10 visit 3".
    return String(label).startsWith(`${index} `);
  }

  private async synchronizeAll(): Promise<void> {
    // One after another: a later device can get what an earlier one has just sent, but not the
    // other way round.
    for (const index of this.devices.keys()) {
      await this.time.wait(MINUTE);
      await this.synchronize(index);
    }
  }

  private async synchronize(index: number): Promise<void> {
    const settings = getSynchronisation(`user ${index}`, true) as { tables: object[] };
    // Otherwise what the back end has lost goes from the devices, too.
    const tables = settings.tables.map((table) => ({ ...table, deleteMissingElements: false }));
    const failure = await this.devices[index].synchronize({ ...settings, tables });
    this.history.push(`${index} synchronises ${failure}`);
    // While faults are on, a failure is expected and goes into the history only.
    if (failure && !this.isFaulty) {
      throw new Error(`${index} is stuck: ${failure}`);
    }
  }

  /** Everybody has each document once, and as its author wrote it last. */
  private async compare(): Promise<void> {
    // Reads the tables directly instead of through the server.
    const { tables } = await this.backEnd.open('faults');
    const all = TABLES.flatMap((table) => tables.all(table));
    this.requireAll('the back end', all);
    for (const [index, device] of this.devices.entries()) {
      const rows = await Promise.all(TABLES.map((table) => device.read(table)));
      this.requireAll(`device ${index}`, rows.flat() as BackEndDocument[]);
    }
  }

  private requireAll(side: string, rows: readonly BackEndDocument[]): void {
    const found = rows.map(({ label, name }) => `${label}: ${name}`).sort();
    const expected = [...this.names].map(([label, name]) => `${label}: ${name}`).sort();
    // Lists are compared rather than sets, so a double counts. If "a: 1" is found twice but
    // expected once, neither filter below finds a difference, and the message says that something
    // is there twice.
    if (found.join('\n') !== expected.join('\n')) {
      const differing = [
        ...expected.filter((each) => !found.includes(each)).map((each) => `lacks ${each}`),
        ...found.filter((each) => !expected.includes(each)).map((each) => `has ${each}`),
      ];
      throw new Error(`${side} ${differing.join(', ') || 'has something twice'}`);
    }
  }
}
