import type { BackEndDocument, DocumentValues } from '../../../peers/back-end/documents.ts';
import { getFields, TABLES } from '../sample-tables.ts';
import type { TableName } from '../sample-tables.ts';
import type { Manners } from './manners.ts';

/** Somebody at the back end itself, who always sees what is there. */
export const OFFICE = 'office';

interface Stored {
  document: BackEndDocument;
  author: string;
  /** The number of the change that made it so. */
  change: number;
  /** Who has lost a change here to somebody who had not seen it, and has not looked since. */
  unaware: Set<string>;
  /** Who has made it, until he has looked twice: he may be killed before he has noted what he saw. */
  creator?: string;
  isShown?: boolean;
}

/** Documents as most back ends keep them: what comes last counts. */
export class PlainTables {
  /** The labels of documents of which something was lost that no device can find out. */
  readonly excused = new Set<string>();
  /** Those that a device could not know again if the answer to them got lost, or that an answer did not show to it. */
  readonly doubled = new Set<string>();
  private readonly tables = new Map<string, Stored[]>(TABLES.map((table) => [table, []]));
  private readonly manners: Manners;
  private readonly now: () => number;
  /** Up to which change each device has seen each table. */
  private readonly seen = new Map<string, number>();
  private changes = 0;
  private hasRemark: boolean;

  /** The clock answers milliseconds since 1970. */
  constructor(manners: Manners, now: () => number) {
    this.manners = manners;
    this.now = now;
    this.hasRemark = !manners.hasLateColumn;
  }

  /** From now on it has the column that devices have long been using. */
  addColumn(): void {
    if (!this.hasRemark) {
      // What comes with it is new to all devices. One that sends a whole document now can't know it.
      const changed = TABLES.flatMap((table) => this.read(table)).filter(
        ({ document }) => document['remark'],
      );
      const change = ++this.changes;
      changed.forEach((stored) => Object.assign(stored, { author: OFFICE, change }));
    }
    this.hasRemark = true;
  }

  all(table: TableName): BackEndDocument[] {
    return this.read(table).map(({ document }) => document);
  }

  find(table: TableName, key: string | number): BackEndDocument {
    return this.findStored(table, key).document;
  }

  insert(table: TableName, values: DocumentValues, author = OFFICE): number {
    const rows = this.read(table);
    const key = rows.length + 1;
    const empty = Object.fromEntries(getFields(table).map(({ name }) => [name, null]));
    const document = { api_id: key, ...empty, xxx_deleted: 0, ...this.toDocument(values, author) };
    rows.push({ document, author, change: ++this.changes, unaware: new Set(), creator: author });
    return key;
  }

  /** Changes the fields that are named. */
  update(table: TableName, key: string | number, values: DocumentValues, author = OFFICE): void {
    const stored = this.findStored(table, key);
    const seen = author === OFFICE ? this.changes : Number(this.seen.get(`${author} ${table}`));
    const label = String(stored.document['label']);
    if (stored.unaware.size > 0) {
      this.excused.add(label);
    }
    if (stored.creator && stored.creator !== author) {
      this.doubled.add(label);
    }
    if (stored.change > seen && stored.author !== author) {
      stored.unaware.add(stored.author);
      // Nobody at the back end looks for his changes. Where all are dated alike, no device can.
      if (stored.author === OFFICE || this.manners.datesItself) {
        this.excused.add(label);
      }
    }
    const time = Number(stored.document['xxx_last_update']);
    const document = { ...stored.document, ...this.toDocument(values, author) };
    if (author === OFFICE || this.manners.datesItself) {
      document['xxx_last_update'] = Math.max(Number(document['xxx_last_update']), time + 1);
    }
    Object.assign(stored, { document, author, change: ++this.changes });
  }

  /** The documents as a device reads them. */
  show(table: TableName, reader: string): BackEndDocument[] {
    this.seen.set(`${reader} ${table}`, this.changes);
    return this.all(table).map((document) => {
      const { remark, ...others } = document;
      const shown = this.hasRemark ? { ...others, remark: remark ?? null } : others;
      return this.manners.leavesOutEmpty ? withoutEmpty(shown) : shown;
    });
  }

  /** Notes that somebody has got these documents as all there are. */
  noteSeen(table: TableName, keys: readonly unknown[], reader: string): void {
    for (const stored of this.read(table)) {
      const isShown = keys.includes(stored.document['api_id']);
      if (isShown) {
        stored.unaware.delete(reader);
      }
      if (stored.creator === reader) {
        if (!isShown) {
          this.doubled.add(String(stored.document['label']));
        }
        stored.creator = stored.isShown ? undefined : reader;
        stored.isShown = true;
      }
    }
  }

  private toDocument(values: DocumentValues, author: string): BackEndDocument {
    const document = { ...values } as BackEndDocument;
    const { hours } = document;
    if (this.manners.roundsNumbers && hours) {
      document['hours'] = Math.round(Number(hours) * 10) / 10;
    }
    if (!this.hasRemark && (author !== OFFICE || !this.manners.hasNewName)) {
      delete document['remark'];
    }
    if (author === OFFICE || this.manners.datesItself || !document['xxx_last_update']) {
      document['xxx_last_update'] = Math.round(this.now() / 1000);
    }
    return document;
  }

  private findStored(table: TableName, key: string | number): Stored {
    const stored = this.read(table)[Number(key) - 1];
    if (!stored) {
      throw new Error(`${table} has no document ${key}`);
    }
    return stored;
  }

  private read(table: TableName): Stored[] {
    return this.tables.get(table) as Stored[];
  }
}

function withoutEmpty(document: BackEndDocument): BackEndDocument {
  return Object.fromEntries(
    Object.entries(document).filter(([, value]) => value !== null && value !== ''),
  );
}
