import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import type { Office } from './back-ends/office.ts';
import type { Device } from './device.ts';
import type { Random } from './random.ts';
import { TABLES } from './sample-tables.ts';
import type { TableName } from './sample-tables.ts';

/** A document before and after somebody changed it. */
export interface ChangedRow {
  /** None for a new one. */
  before?: DocumentRecord;
  after: DocumentRecord;
}

/** Changes documents as the users of devices and of the back end do, at random. */
export class Changes {
  private readonly random: Random;
  private count = 0;
  /** The labels that several documents have. Nobody changes or chooses these, since nobody could tell which one it was. */
  private readonly shared = new Set<unknown>();

  constructor(random: Random) {
    this.random = random;
  }

  async changeOnDevice(device: Device): Promise<ChangedRow> {
    const table = this.random.pick(TABLES);
    const rows = (await device.read(table)).filter(
      (row) => !row.xxx_deleted && !this.shared.has(row['label']),
    );
    // Much is done to what is new: a title is changed right after, a picture added.
    const row = this.random.chance(0.4)
      ? undefined
      : this.random.pick(this.random.chance(0.3) ? rows.slice(-2) : rows);
    if (row && this.random.chance(0.1)) {
      return { before: row, after: await device.save(table, { xxx_deleted: 1 }, row) };
    }
    const values = {
      ...this.createValues(table, row),
      ...(table === 'visit'
        ? await this.linkCustomer(device)
        : { ...(await this.takePicture(device, row)), ...(await this.film(device, row)) }),
    };
    return { before: row, after: await device.save(table, values, row) };
  }

  changeOnBackEnd({ tables }: Office): ChangedRow {
    const table = this.random.pick(TABLES);
    const rows = tables.all(table).filter((row) => !this.shared.has(row['label']));
    const row = this.random.chance(0.3) ? undefined : this.random.pick(rows);
    const values = this.createValues(table, row);
    if (!row) {
      return { after: tables.find(table, tables.insert(table, values)) };
    }
    const key = Number(row['api_id']);
    const isDeleted = this.random.chance(0.15);
    tables.update(table, key, isDeleted ? { xxx_deleted: 1 } : { ...values, xxx_deleted: 0 });
    return { before: row, after: tables.find(table, key) };
  }

  /** Files a document that reads like one that the back end has not got from the device yet, if there is any. */
  async fileAlike(device: Device, { tables }: Office): Promise<ChangedRow | undefined> {
    const table = this.random.pick(TABLES);
    const rows = (await device.read(table)).filter((row) => row['api_id'] === -1);
    const row = this.random.pick(rows.filter(({ xxx_deleted }) => !xxx_deleted));
    if (!row || this.shared.has(row['label'])) {
      return undefined;
    }
    const { label, name, note } = row;
    this.shared.add(label);
    return { after: tables.find(table, tables.insert(table, { label, name, note })) };
  }

  /** What somebody files who comes in together with others: the same words as they. */
  createSharedWords(): DocumentRecord {
    const words = this.createWords();
    this.shared.add(words['label']);
    return words;
  }

  createWords(): DocumentRecord {
    return { label: `visit ${++this.count}`, name: 'Present' };
  }

  /** Adds a picture or a film to a customer that both devices know, if there is any. */
  async illustrate(
    device: Device,
    key?: unknown,
    filmChance = 0.3,
  ): Promise<ChangedRow | undefined> {
    const rows = (await device.read('customer')).filter(
      (row) => !row.xxx_deleted && row['api_id'] !== -1 && !this.shared.has(row['label']),
    );
    const before = key ? rows.find((row) => row['api_id'] === key) : this.random.pick(rows);
    if (!before) {
      return undefined;
    }
    const [field, keep] = this.random.chance(filmChance)
      ? (['films', device.keepFilm] as const)
      : (['photos', device.keepPicture] as const);
    const entry = await keep.call(device, 'customer', field, String(++this.count));
    const values = { [field]: [...((before[field] ?? []) as object[]), entry] };
    return { before, after: await device.save('customer', values, before) };
  }

  /** Removes a picture that was added a moment ago, unless a change of others has taken its place. */
  async removeLatest(device: Device, { after }: ChangedRow): Promise<ChangedRow | undefined> {
    const before = (await device.read('customer')).find(({ xxx_id }) => xxx_id === after['xxx_id']);
    const [taken] = (after['photos'] as object[]).slice(-1).map((photo) => JSON.stringify(photo));
    const photos = (before?.['photos'] ?? []) as object[];
    const others = photos.filter((photo) => JSON.stringify(photo) !== taken);
    return before && !before.xxx_deleted && others.length < photos.length
      ? { before, after: await device.save('customer', { photos: others }, before) }
      : undefined;
  }

  /** Writes another title right after. */
  async changeTitle(
    device: Device,
    table: TableName,
    isMeant: (row: DocumentRecord) => boolean,
    field: 'name' | 'note' = 'name',
  ): Promise<ChangedRow> {
    const before = (await device.read(table)).find(isMeant) as StoredDocument;
    const values = { [field]: `Title ${++this.count}` };
    return { before, after: await device.save(table, values, before) };
  }

  /** The visits that the back end has, too, and that are no others' doubles. */
  async readVisits(device: Device): Promise<StoredDocument[]> {
    return (await device.read('visit')).filter(
      (row) => !row.xxx_deleted && row['api_id'] !== -1 && !this.shared.has(row['label']),
    );
  }

  /** Some forms show all questions, others a few, or only the pictures. */
  private createValues(table: TableName, row: DocumentRecord | undefined): DocumentRecord {
    const number = ++this.count;
    // People write lines, and telephone numbers.
    const text = `0${number}\n${number}`;
    const forms: DocumentRecord[] = [
      { name: text, note: text },
      { name: text },
      { note: text },
      { remark: text, hours: number + 0.123 },
    ];
    const values = this.random.pick(row ? [...forms, {}] : forms);
    return row ? values : { label: `${table} ${number}`, ...values };
  }

  /** As forms do: by its key, or by its local id while it has none. */
  private async linkCustomer(device: Device): Promise<DocumentRecord> {
    const customers = (await device.read('customer')).filter(
      (row) => !row.xxx_deleted && !this.shared.has(row['label']),
    );
    if (this.random.chance(0.1)) {
      return { customer: -1, customer_localDB: -2 };
    }
    const customer = this.random.chance(0.8) ? this.random.pick(customers) : undefined;
    if (!customer) {
      return {};
    }
    return customer['api_id'] === -1
      ? { customer: -1, customer_localDB: customer.xxx_id }
      : { customer: customer['api_id'], customer_localDB: -2 };
  }

  private async takePicture(device: Device, row?: StoredDocument): Promise<DocumentRecord> {
    const photos = (row?.['photos'] ?? []) as object[];
    if (photos.length > 0 && this.random.chance(0.2)) {
      const removed = this.random.pick(photos);
      return { photos: photos.filter((photo) => photo !== removed) };
    }
    return this.random.chance(0.4)
      ? { photos: [...photos, await device.keepPicture('customer', 'photos', String(this.count))] }
      : { photos };
  }

  private async film(device: Device, row?: StoredDocument): Promise<DocumentRecord> {
    const films = (row?.['films'] ?? []) as object[];
    return this.random.chance(0.1)
      ? { films: [...films, await device.keepFilm('customer', 'films', String(this.count))] }
      : {};
  }
}
