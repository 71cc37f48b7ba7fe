import { createHash } from 'node:crypto';
import { DatabaseSync } from 'node:sqlite';
import type { SQLOutputValue } from 'node:sqlite';
import type {
  Migration,
  StoredDatabaseManager,
  Table,
  Tables,
} from '#lib/documents/config-document';
import { inTransaction } from '../database.ts';
import { notFound } from '../failure.ts';
import { adaptTables } from './adapt-tables.ts';
import { addMissingColumns, getKeyName, getStoredFields, quote } from './columns.ts';
import { CrossedChanges } from './crossed-changes.ts';
import { OWN_LEAD, UNNOTICED_SECONDS } from './dating.ts';
import { readValues } from './document-values.ts';
import { toSqlValue } from './documents.ts';
import type { BackEndDocument, DocumentValues } from './documents.ts';
import { readParts } from './kept-parts.ts';

/** The tables of one project, made from its schema, and their documents. */
export class ProjectTables {
  private readonly database: DatabaseSync;
  private readonly now: () => number;
  readonly crossed: CrossedChanges;
  private tables: Tables;
  private projectSchema: string | undefined;
  private firstKey = 1;

  /** The clock answers milliseconds since 1970. */
  constructor(file: string, now = Date.now) {
    this.database = new DatabaseSync(file, { readBigInts: true });
    this.now = now;
    this.database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
    this.database.exec(`
      CREATE TABLE IF NOT EXISTS xxx_schema (name TEXT PRIMARY KEY, content TEXT NOT NULL);
      CREATE TABLE IF NOT EXISTS xxx_arrivals (
        content TEXT NOT NULL, time REAL NOT NULL, key INTEGER NOT NULL, PRIMARY KEY (content, time)
      );
    `);
    this.crossed = new CrossedChanges(this.database, now);
    this.tables = this.read<Tables>('tables') ?? {};
    Object.values(this.tables).forEach((table) => addMissingColumns(this.database, table));
  }

  /** Whether no project has ever used the file. */
  get isNew(): boolean {
    return Object.keys(this.tables).length === 0;
  }

  /** Follows the schema in the project's files when it is another one than at the last call. */
  followProject(schema: StoredDatabaseManager): void {
    const text = JSON.stringify(schema);
    this.projectSchema ??= JSON.stringify(this.read('project'));
    if (this.projectSchema !== text) {
      this.extend(schema);
      this.write('project', schema);
      this.projectSchema = text;
    }
  }

  /** Brings the tables up to date. Rows stay, and so does the content of columns that were renamed. */
  follow(schema: StoredDatabaseManager): void {
    this.adapt(schema, () => true);
  }

  /** Adds what a version of the project needs. Other versions are in use, too, and have the same tables. */
  extend(schema: StoredDatabaseManager): void {
    this.adapt(schema, ({ type }) => type !== 'deleteColumn');
  }

  private adapt(schema: StoredDatabaseManager, mayChange: (migration: Migration) => boolean): void {
    const { tables } = this;
    const known = { tables, applied: this.read<string[]>('applied') ?? [] };
    try {
      inTransaction(this.database, () => {
        const adapted = adaptTables(this.database, known, schema, {
          mayChange,
          now: this.seconds(),
        });
        this.tables = adapted.tables;
        this.write('tables', adapted.tables);
        this.write('applied', adapted.applied);
        Object.keys(adapted.tables).forEach((name) => this.fillColumns(name));
      });
    } catch (failure) {
      this.tables = tables;
      throw failure;
    }
  }

  /** Gives new columns what was sent before they were there. */
  private fillColumns(name: string): void {
    const rows = this.database
      .prepare(`SELECT xxx_key FROM ${quote(name)} WHERE xxx_kept IS NOT NULL`)
      .all();
    for (const { xxx_key: key } of rows) {
      const { xxx_kept, ...stored } = this.find(name, Number(key));
      let values: DocumentValues = {};
      // A field may have been sent under two names, and the last one counts.
      for (const parts of readParts(xxx_kept)) {
        const before = { ...stored, xxx_kept: (values['xxx_kept'] ?? null) as string | null };
        values = { ...values, ...readValues(this.table(name), parts, false, before) };
      }
      if (values['xxx_kept'] !== xxx_kept) {
        this.update(name, Number(key), values);
      }
    }
  }

  /** The definition of a table. Fails when the schema has no such table. */
  table(name: string): Table {
    if (!Object.hasOwn(this.tables, name)) {
      throw notFound(`there is no table ${name}. “Update back” in the designer makes new ones`);
    }
    return this.tables[name];
  }

  /** The documents of a table by their keys, deleted ones included. */
  all(name: string): BackEndDocument[] {
    const rows = this.database.prepare(`${this.selection(name)} ORDER BY xxx_key`).all();
    return rows.map(toDocument);
  }

  /** One document, with what it keeps for columns to come. */
  find(name: string, key: string | number): BackEndDocument {
    const selection = this.selection(name, 'xxx_kept');
    const row = this.database.prepare(`${selection} WHERE xxx_key = ?`).get(key);
    if (!row) {
      throw notFound(`${name} has no document ${key}`);
    }
    return toDocument(row);
  }

  /**
   * Counts the keys of new documents from here. Devices hold documents that a restored backup doesn't know, so no key may
   * come again.
   */
  countFrom(firstKey: number): void {
    this.firstKey = firstKey;
  }

  /** Whether the key was given to a document that isn't there any more, as after a backup was restored. */
  hasLost(name: string, key: number): boolean {
    const isGiven = Number.isInteger(key) && key > 0 && key < this.nextKey(name);
    const row = this.database.prepare(`SELECT 1 FROM ${quote(name)} WHERE xxx_key = ?`).get(key);
    return isGiven && !row;
  }

  /** Stores a new document and answers its key. */
  insert(name: string, values: DocumentValues, key = this.nextKey(name)): number {
    const document = {
      xxx_key: key,
      xxx_last_update: this.seconds(),
      xxx_deleted: 0,
      ...this.known(name, values),
    };
    const columns = Object.keys(document);
    this.database
      .prepare(
        `INSERT INTO ${quote(name)} (${columns.map(quote).join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
      )
      .run(...Object.values(document).map(toSqlValue));
    return key;
  }

  /**
   * Stores a new document as a device sent it, and answers its key. A device sends it again when it never
   * got the answer, and maybe others have changed the document since: it is there already.
   */
  insertOnce(name: string, values: DocumentValues, sent: object): number {
    const { xxx_last_update, ...others } = sent as DocumentValues;
    const time = toSeconds(xxx_last_update) || 0;
    const text = JSON.stringify([name, others]);
    const content = createHash('sha256').update(text).digest('hex');
    const known = this.database
      .prepare('SELECT key FROM xxx_arrivals WHERE content = ? AND time = ?')
      .get(content, time);
    if (known) {
      return Number(known['key']);
    }
    return inTransaction(this.database, () => {
      const key = this.insert(name, values);
      this.database.prepare('INSERT INTO xxx_arrivals VALUES (?, ?, ?)').run(content, time, key);
      return key;
    });
  }

  /** Changes a document as a device sent it. The version that does not count may be one that nobody else knows. */
  updateFromDevice(name: string, key: string | number, values: DocumentValues): void {
    const stored = this.find(name, key);
    const [last, time] = [stored, values].map((each) => toSeconds(each['xxx_last_update']));
    const isKnown = this.crossed.isKnown(name, Number(key), last, time);
    if (!isKnown && !holds(stored, this.known(name, values))) {
      this.crossed.add(name, Number(key), Math.min(time, last));
    }
    this.update(name, key, values);
  }

  /** Changes a document, unless it was changed later than these values were. */
  update(name: string, key: string | number, values: DocumentValues): void {
    const stored = this.find(name, key);
    const last = toSeconds(stored['xxx_last_update']);
    const document: DocumentValues = {
      xxx_last_update: Math.max(this.seconds(), last + UNNOTICED_SECONDS + 1) + OWN_LEAD,
      ...this.known(name, values),
    };
    const time = toSeconds(document.xxx_last_update);
    if (time < last) {
      return;
    }
    if (time === last && !holds(stored, document)) {
      // Devices take two versions of one time for the same, and would keep the one that they have.
      document.xxx_last_update = last + 1;
    }
    const changes = Object.keys(document).map((column) => `${quote(column)} = ?`);
    this.database
      .prepare(`UPDATE ${quote(name)} SET ${changes.join(', ')} WHERE xxx_key = ?`)
      .run(...Object.values(document).map(toSqlValue), key);
    this.crossed.noteArrival(name, Number(key), toSeconds(document.xxx_last_update));
  }

  /** Takes a document away without a trace, as somebody with access to the database could. */
  remove(name: string, key: number): void {
    this.find(name, key);
    this.database.prepare(`DELETE FROM ${quote(name)} WHERE xxx_key = ?`).run(key);
  }

  /** The time in seconds, as documents have it. */
  seconds(): number {
    return Math.round(this.now() / 1000);
  }

  close(): void {
    this.database.close();
  }

  private nextKey(name: string): number {
    const last = this.database.prepare('SELECT seq FROM sqlite_sequence WHERE name = ?').get(name);
    return Math.max(this.firstKey, Number(last?.['seq'] ?? 0) + 1);
  }

  private selection(name: string, ...others: string[]): string {
    const table = this.table(name);
    const columns = [
      ...others,
      'xxx_last_update',
      'xxx_deleted',
      ...getStoredFields(table).map(({ name }) => name),
    ];
    return `SELECT xxx_key AS ${quote(getKeyName(table))}, ${columns.map(quote).join(', ')} FROM ${quote(name)}`;
  }

  /** The values that the table has columns for; a time that is missing, empty or 0 is none. */
  private known(name: string, values: DocumentValues): DocumentValues {
    const fields = getStoredFields(this.table(name)).map((field) => field.name);
    const columns = new Set([...fields, 'xxx_deleted', 'xxx_kept']);
    if (Number(values.xxx_last_update)) {
      columns.add('xxx_last_update');
    }
    return Object.fromEntries(Object.entries(values).filter(([column]) => columns.has(column)));
  }

  private read<Content>(name: string): Content | undefined {
    const row = this.database.prepare('SELECT content FROM xxx_schema WHERE name = ?').get(name);
    return row && JSON.parse(String(row['content']));
  }

  private write(name: string, content: unknown): void {
    this.database
      .prepare('INSERT OR REPLACE INTO xxx_schema VALUES (?, ?)')
      .run(name, JSON.stringify(content));
  }
}

function holds(stored: BackEndDocument, values: DocumentValues): boolean {
  return Object.entries(values).every(
    ([column, value]) => toSqlValue(value) === toSqlValue(stored[column]),
  );
}

function toDocument(row: Record<string, SQLOutputValue>): BackEndDocument {
  for (const name in row) {
    if (typeof row[name] === 'bigint') {
      const value = Number(row[name]);
      row[name] = Number.isSafeInteger(value) ? value : String(row[name]);
    }
  }
  return row as BackEndDocument;
}

/** Some clients count milliseconds. */
function toSeconds(time: unknown): number {
  const value = Number(time);
  return value > 1e12 ? value / 1000 : value;
}
