import type { DocumentRecord } from '#lib/documents/document-types';
import type { ProjectData } from '../../peers/back-end/back-end.ts';
import type { Device } from './device.ts';
import { TABLES } from './sample-tables.ts';
import type { TableName } from './sample-tables.ts';

/** What everybody sees of a document, however a side stores it. Of a deleted one nothing is left. */
export interface Content {
  isDeleted: boolean;
  name?: unknown;
  note?: unknown;
  /** The label of the related customer, once the back end knows it. */
  customer?: string;
  pictures?: string[];
}

/** One holder of the documents: a device, or the back end. */
export interface Side {
  name: string;
  /** Every row of a table, deleted ones included. */
  read(table: TableName): Promise<DocumentRecord[]>;
  /** The texts of the thumbnail and the picture of each entry in a media value. */
  readPictures(value: unknown): Promise<string[]>;
}

export function sideOfBackEnd({ tables, media }: ProjectData): Side {
  return {
    name: 'back end',
    read: async (table) => tables.all(table),
    async readPictures(value) {
      const entries = JSON.parse(String(value ?? '[]')) as { thumb: string; picture: string }[];
      const texts = entries.map(async ({ thumb, picture }) => {
        const files = await Promise.all([thumb, picture].map((name) => media.read(name)));
        return files.map((file) => String(file?.content)).join(', ');
      });
      return Promise.all(texts);
    },
  };
}

export function sideOfDevice(name: string, device: Device): Side {
  return {
    name,
    read: (table) => device.read(table),
    async readPictures(value) {
      return (await device.readPictures(value)).map(completeThumbnail);
    },
  };
}

/** A device that could not fetch a picture shows that of the back end, until it has its own. */
export function sideOfUser(device: Side, { media }: ProjectData): Side {
  return {
    ...device,
    async readPictures(value) {
      const texts = (await device.readPictures(value)).map(async (text) => {
        const files = text.split(', ').map(async (file) => {
          const [, name] = /^not here: .*media-files\/(.*)$/.exec(file) ?? [];
          return name ? String((await media.read(name))?.content) : file;
        });
        return completeThumbnail((await Promise.all(files)).join(', '));
      });
      return Promise.all(texts);
    },
  };
}

/** A thumbnail shows which picture it is. */
function completeThumbnail(text: string): string {
  return text.replace(/^thumb (.*), not here: undefined$/, 'thumb $1, picture $1');
}

/** Whether a side knows pictures of a document that it could not fetch. */
export async function hasAbsentPictures(
  { photos }: DocumentRecord,
  side: Side,
  data: ProjectData,
): Promise<boolean> {
  const here = await side.readPictures(photos);
  const all = await sideOfUser(side, data).readPictures(photos);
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
  const { name, note, photos } = row;
  const customer = customers.find((other) => isLinked(row, other));
  return {
    isDeleted: false,
    name: toLines(name),
    note: toLines(note),
    customer: String(customer?.['label'] ?? ''),
    // Their order says nothing: a file that is sent again may come last.
    pictures: (await side.readPictures(photos)).sort(),
  };
}

/** A request ends lines otherwise than a form. */
function toLines(text: unknown): unknown {
  return typeof text === 'string' ? text.replaceAll('\r\n', '\n') : text;
}

function isLinked({ customer, customer_localDB }: DocumentRecord, other: DocumentRecord): boolean {
  return Number(customer) > 0
    ? customer === other['api_id']
    : Number(customer_localDB) > 0 && customer_localDB === other['xxx_id'];
}
