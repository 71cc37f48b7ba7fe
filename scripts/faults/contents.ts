import type { DocumentRecord } from '#lib/documents/document-types';
import type { Device } from './device.ts';
import type { Office } from './back-ends/office.ts';
import { TABLES } from './sample-tables.ts';
import type { TableName } from './sample-tables.ts';

/** What everybody sees of a document, however a side stores it. Of a deleted one nothing is left. */
export interface Content {
  isDeleted: boolean;
  name?: unknown;
  note?: unknown;
  remark?: unknown;
  hours?: number;
  /** The label of the related customer, once the back end knows it. */
  customer?: string;
  pictures?: string[];
  films?: string[];
}

/** One holder of the documents: a device, or the back end. */
export interface Side {
  name: string;
  /** Every row of a table, deleted ones included. */
  read(table: TableName): Promise<DocumentRecord[]>;
  /** The texts of the thumbnail and the picture of each entry in a media value. */
  readPictures(value: unknown): Promise<string[]>;
  /** Likewise for films, which are never fetched: then they are what the back end has. */
  readFilms(value: unknown): Promise<string[]>;
}

export function sideOfBackEnd({ tables, media }: Office): Side {
  const readAll = (value: unknown, ...parts: string[]): Promise<string[]> => {
    const entries = JSON.parse(String(value ?? '[]')) as Record<string, string>[];
    const texts = entries.map(async (entry) => {
      const files = await Promise.all(parts.map((part) => media.read(entry[part])));
      return files.map((file) => String(file?.content)).join(', ');
    });
    return Promise.all(texts);
  };
  return {
    name: 'back end',
    read: async (table) => tables.all(table),
    readPictures: (value) => readAll(value, 'thumb', 'picture'),
    readFilms: (value) => readAll(value, 'video'),
  };
}

export function sideOfDevice(name: string, device: Device, getOffice: () => Office): Side {
  return {
    name,
    read: (table) => device.read(table),
    async readPictures(value) {
      return (await device.readPictures(value)).map(completeThumbnail);
    },
    async readFilms(value) {
      return readMissing(await device.readPictures(value), getOffice());
    },
  };
}

/** A device that could not fetch a picture shows that of the back end, until it has its own. */
export function sideOfUser(device: Side, office: Office): Side {
  return {
    ...device,
    async readPictures(value) {
      const texts = await readMissing(await device.readPictures(value), office);
      return texts.map(completeThumbnail);
    },
  };
}

/** Puts what the back end has in the place of names. */
function readMissing(texts: string[], { media }: Office): Promise<string[]> {
  const complete = texts.map(async (text) => {
    const files = text.split(', ').map(async (file) => {
      const [, name] = /^not here: .*media-files\/(.*)$/.exec(file) ?? [];
      return name ? String((await media.read(name))?.content) : file;
    });
    return (await Promise.all(files)).join(', ');
  });
  return Promise.all(complete);
}

/** A thumbnail shows which picture it is. */
function completeThumbnail(text: string): string {
  return text.replace(/^thumb (.*), not here: undefined$/, 'thumb $1, picture $1');
}

/** Whether a side knows pictures of a document that it could not fetch. */
export async function hasAbsentPictures(
  { photos }: DocumentRecord,
  side: Side,
  office: Office,
): Promise<boolean> {
  const here = await side.readPictures(photos);
  const all = await sideOfUser(side, office).readPictures(photos);
  return all.some((picture) => !here.includes(picture));
}

/** All documents of a side by label and key: several may read alike. */
export async function readContents(side: Side): Promise<Map<string, Content>> {
  const customers = await side.read('customer');
  const contents = new Map<string, Content>();
  for (const table of TABLES) {
    for (const row of await side.read(table)) {
      const name = `${row['label']} (${row['api_id']})`;
      if (contents.has(name)) {
        throw new Error(`${side.name} has ${name} twice`);
      }
      contents.set(name, await readContent(side, row, customers));
    }
  }
  return contents;
}

export async function readContent(
  side: Side,
  row: DocumentRecord,
  customers: DocumentRecord[],
): Promise<Content> {
  if (row['xxx_deleted']) {
    return { isDeleted: true };
  }
  const { name, note, remark, hours, photos, films } = row;
  const customer = customers.find((other) => isLinked(row, other));
  return {
    isDeleted: false,
    name: toLines(name),
    note: toLines(note),
    remark: toLines(remark),
    // Some back ends keep only so much.
    hours: Math.round(Number(hours) * 10) / 10,
    customer: String(customer?.['label'] ?? ''),
    // Their order says nothing: a file that is sent again may come last.
    pictures: (await side.readPictures(photos)).sort(),
    films: (await side.readFilms(films)).sort(),
  };
}

/** A request ends lines otherwise than a form. */
function toLines(text: unknown): string {
  return String(text ?? '').replaceAll('\r\n', '\n');
}

function isLinked({ customer, customer_localDB }: DocumentRecord, other: DocumentRecord): boolean {
  return Number(customer) > 0
    ? customer === other['api_id']
    : Number(customer_localDB) > 0 && customer_localDB === other['xxx_id'];
}
