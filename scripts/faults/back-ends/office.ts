import type { BackEndDocument, DocumentValues } from '../../../peers/back-end/documents.ts';
import type { TableName } from '../sample-tables.ts';

/** What people at a back end itself do and see, whosever it is. */
export interface Office {
  tables: {
    all(table: TableName): BackEndDocument[];
    find(table: TableName, key: string | number): BackEndDocument;
    insert(table: TableName, values: DocumentValues): number;
    update(table: TableName, key: string | number, values: DocumentValues): void;
  };
  media: { read(name: string): Promise<{ content: Buffer } | undefined> };
}
