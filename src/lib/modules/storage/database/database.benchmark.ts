/*
 * Times the database layer against plain SQLite and returns, for each operation, both medians with
 * the ratio that is allowed between them. The layer is opened first, because the plain database
 * copies its tables, indexes and customers from the one that the layer has made. Both then get the
 * same visits, and each pair of operations is timed in alternating order. The operations share one
 * visit table and run strictly one after the other, so each finds what those before it have left.
 */
import '#lib/shared/zone/follow-tasks';
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { firstValueFrom } from 'rxjs';
import type { Observable } from 'rxjs';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { platform } from '#platform';
import type { SqlRow } from '#platform';
import { DatabaseSQLService } from './database-sql.service';
import type { DocumentRecord, WriteResult } from '#lib/documents/document-types';
import { createTable, field, loadMigrations, relation } from './testing/test-schema';

/**
 * Has to be a multiple of 100, as the plain side inserts 100 rows per statement, and has to divide
 * STORED, so that filling ends at exactly 100,000 rows.
 */
const INSERTED = 10_000;
const STORED = 100_000;
const CUSTOMERS = 500;
/** Documents that are created at the same time, each by a call of its own. */
const APART = 1000;
/**
 * Takes the place of LIMIT where both sides go through the layer: 1000 calls of their own may take
 * 5 times as long as one call with 1000 documents.
 */
const APART_LIMIT = 5;
const LIMIT = 1.3;

/**
 * How long an operation takes through the database layer and in plain SQLite, in milliseconds, and how
 * many times as long it may take.
 */
export interface DatabaseTimes {
  operation: string;
  layer: number;
  plain: number;
  limit: number;
}

type Operation = (round: number) => Promise<unknown>;

const VISIT_FIELDS = [
  field('api_id', 'INTEGER'),
  field('title', 'VARCHAR(60)'),
  field('remark'),
  field('address'),
  field('town'),
  field('day'),
  field('status'),
  field('duration', 'INTEGER'),
  field('latitude', 'REAL'),
  field('done', 'BOOLEAN'),
  field('plan', 'JSON'),
  relation('client', 'customer', 'customer'),
];

export async function measureDatabase(): Promise<DatabaseTimes[]> {
  const layer = await openLayer();
  const plain = await openPlain();
  const visits = Array.from({ length: STORED }, (_, index) => createVisit(index));
  // The three leading values belong to the three xxx_ columns named first in the next line. The
  // rest lines up because createVisit builds each visit with the same keys in the same order.
  const rows = visits.map((visit) => ['visit', 0, 0, ...Object.values(visit)]);
  const columns = ['xxx_table', 'xxx_last_update', 'xxx_deleted', ...Object.keys(visits[0])];
  const row = `(${columns.map(() => '?').join()})`;
  // One statement takes 100 rows of 16 columns, which makes 1600 placeholders, so each list of
  // values bound to it must hold exactly 100 rows.
  const insert = `INSERT INTO visit (${columns.join()}) VALUES ${Array(100).fill(row).join()}`;
  const update = `UPDATE visit SET ${columns.map((column) => `${column} = ?`).join()} WHERE xxx_id = ?`;

  const insertLayer = (start: number) =>
    succeed(layer.createDocuments('visit', visits.slice(start, start + INSERTED)));
  const insertPlain = (start: number) => plain.run(insert, inHundreds(rows, start));

  // Runs before the tables are filled, since its preparation empties both in each round. The last
  // round leaves visits 0 to 9,999 on both sides.
  const inserting = await compare(
    `${INSERTED} documents of ${VISIT_FIELDS.length} fields inserted`,
    9,
    () => insertLayer(0),
    () => insertPlain(0),
    async () => {
      await firstValueFrom(layer.clearAllDocuments('visit'));
      await plain.run('DELETE FROM visit');
    },
  );
  // Goes on from the 10,000 rows that the comparison above has left; nine more batches make
  // 100,000.
  for (let start = INSERTED; start < STORED; start += INSERTED) {
    await insertLayer(start);
    await insertPlain(start);
  }

  const isOpen = [{ key: 'status', value: 'open' }];
  const newestFirst = [{ key: 'day', order: 'desc' }];
  const find = (withRelations: boolean) =>
    firstValueFrom(
      layer.getFilterDocuments('visit', isOpen, newestFirst, {}, withRelations, 50, false),
    );
  const select = (join: string) =>
    plain.run(
      `SELECT * FROM visit ${join} WHERE status = ? AND visit.xxx_deleted = 0 ORDER BY day DESC LIMIT 50`,
      [['open']],
    );
  // Each round asks for another key, 5000 to 6999 in 2000 rounds, and both sides get the same key
  // in the same round.
  const get = (key: string) => (round: number) =>
    firstValueFrom(layer.getDocument('visit', [{ key, value: 5000 + round }], {}));
  const selectOne = (key: string) => (round: number) =>
    plain.run(`SELECT * FROM visit WHERE ${key} = ? AND xxx_deleted = 0`, [[5000 + round]]);

  // The awaits are worked off in the order of the list. The last comparison clears the layer's
  // visits in each round, so whatever reads or updates the 100,000 rows has to stand before it.
  return [
    inserting,
    await compare(
      `50 of ${STORED} read, filtered and sorted`,
      25,
      () => find(false),
      () => select(''),
    ),
    await compare(
      `50 of ${STORED} read with their relations`,
      25,
      () => find(true),
      () => select('LEFT JOIN customer ON visit.client = customer.api_id'),
    ),
    await compare('one read by its id', 2000, get('xxx_id'), selectOne('xxx_id')),
    await compare('one read by its unique key', 2000, get('api_id'), selectOne('api_id')),
    await compare(
      'one updated',
      1000,
      (round) =>
        succeed(layer.updateDocument('visit', { ...visits[round], xxx_id: 90_000 + round })),
      (round) => plain.run(update, [[...rows[round], 90_000 + round]]),
    ),
    await compare(
      `${APART} documents created apart, and in one call`,
      9,
      () =>
        Promise.all(
          visits.slice(0, APART).map((visit) => succeed(layer.createDocument('visit', visit))),
        ),
      () => succeed(layer.createDocuments('visit', visits.slice(0, APART))),
      () => firstValueFrom(layer.clearAllDocuments('visit')),
      APART_LIMIT,
    ),
  ];
}

/** Measures both in turns, each as often first, so that whatever slows the machine slows both. */
async function compare(
  operation: string,
  rounds: number,
  layer: Operation,
  plain: Operation,
  prepare: () => Promise<unknown> = async () => {},
  limit = LIMIT,
): Promise<DatabaseTimes> {
  const times = { layer: [] as number[], plain: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    // Happens once a round, outside both timings.
    await prepare();
    if (round % 2 === 0) {
      times.layer.push(await measure(() => layer(round)));
    }
    times.plain.push(await measure(() => plain(round)));
    if (round % 2 === 1) {
      times.layer.push(await measure(() => layer(round)));
    }
  }
  return { operation, layer: getMedian(times.layer), plain: getMedian(times.plain), limit };
}

/**
 * A failed write can arrive as an ordinary result marked 'error'. Without the throw it would be
 * counted as a quick success. Subscribing here is also what starts createDocuments, which does
 * nothing until somebody waits for it.
 */
async function succeed(report: Observable<WriteResult>): Promise<void> {
  const { result, message } = await firstValueFrom(report);
  if (result === 'error') {
    throw new Error(message);
  }
}

/**
 * A rejection passes straight through, so a failed operation ends the benchmark instead of leaving
 * a time.
 */
async function measure(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/**
 * Sorts the given array in place, by number, as the default order would compare texts. Of 9 values
 * it takes the fifth; of an even count, such as 1000, the upper of the two in the middle.
 */
function getMedian(values: number[]): number {
  return values.sort((one, other) => one - other)[Math.floor(values.length / 2)];
}

async function openLayer(): Promise<DatabaseSQLService> {
  await platform.start();
  loadMigrations(
    createTable('01', 'customer', field('api_id', 'INTEGER'), field('name')),
    createTable('02', 'visit', ...VISIT_FIELDS),
  );
  const application = await createApplication({ providers: [provideChecks()] });
  const database = application.injector.get(DatabaseSQLService);
  await firstValueFrom(database.initAndMigrate('benchmark'));
  // The keys 0 to 499 are the ones that createVisit hands out as client, so each visit finds its
  // customer in the join.
  const customers = Array.from({ length: CUSTOMERS }, (_, index) => ({ api_id: index }));
  await firstValueFrom(database.createDocuments('customer', customers));
  return database;
}

/** Plain SQLite in a worker of its own, with the same tables, indexes and customers. */
async function openPlain(): Promise<PlainDatabase> {
  const plain = new PlainDatabase();
  await plain.isReady;
  const layer = await platform.databases.open('benchmark');
  // For an index, tbl_name is the table it belongs to, so these two names bring the indexes along
  // with the tables.
  for (const { sql } of await layer.select(
    `SELECT sql FROM sqlite_master WHERE tbl_name IN ('visit', 'customer')`,
  )) {
    await plain.run(String(sql));
  }
  const customers = await layer.select('SELECT api_id FROM customer');
  const values = customers.map(({ api_id }) => [api_id]);
  await plain.run('INSERT INTO customer (api_id) VALUES (?)', values);
  return plain;
}

/**
 * Takes one statement at a time. Each call to answer replaces the handlers of the one before, so a
 * second run that starts too early would get the first one's rows and leave the first promise
 * pending for good. Callers therefore await isReady and then each run.
 */
class PlainDatabase {
  private readonly worker = new Worker('/plain-sqlite.worker', { type: 'module' });
  /**
   * Has to stay below the worker, as fields are set in order and answer needs it. The worker's
   * first message counts as the sign that it is ready.
   */
  readonly isReady = this.answer();

  /** Runs the statement once for each list of values. */
  run(sql: string, values: unknown[][] = [[]]): Promise<SqlRow[]> {
    const answer = this.answer();
    this.worker.postMessage({ sql, values });
    return answer;
  }

  private answer(): Promise<SqlRow[]> {
    return new Promise((resolve, reject) => {
      this.worker.onmessage = ({ data }) => resolve(data);
      this.worker.onerror = ({ message }) => reject(new Error(message));
    });
  }
}

/**
 * Gives 100 flat lists, one per run of the insert statement. With start 10,000 the first list
 * holds the values of rows 10,000 to 10,099.
 */
function inHundreds(rows: unknown[][], start: number): unknown[][] {
  return Array.from({ length: INSERTED / 100 }, (_, index) =>
    rows.slice(start + index * 100, start + index * 100 + 100).flat(),
  );
}

/**
 * Depends on the index alone, so both databases get equal rows. Index 7 gives the town Brest, the
 * status planned and the day "2026-01-19 7", from 10 + 49 % 20. The index at the end makes each
 * day unique, which leaves no ties when sorting.
 */
function createVisit(index: number): DocumentRecord {
  return {
    api_id: index,
    title: `Visit ${index}`,
    remark: `Nobody answered the bell at ${index % 24} o'clock, so the card was left there.`,
    address: `${index} Station Road`,
    town: ['Lyon', 'Nantes', 'Lille', 'Brest'][index % 4],
    day: `2026-01-${10 + ((index * 7) % 20)} ${index}`,
    status: ['open', 'planned', 'done'][index % 3],
    duration: index % 120,
    latitude: 45 + index / STORED,
    done: index % 2,
    plan: JSON.stringify({ steps: [index, index + 1] }),
    client: index % CUSTOMERS,
    client_localDB: -2,
  };
}
