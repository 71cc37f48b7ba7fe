import type { Migration } from '#lib/documents/config-document';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';

export interface DeviceSettings {
  migrations: Migration[];
  apiBaseUrl: string;
}

/** What a test asks of a device without screens. Values travel as JSON when it runs in a browser. */
export interface DeviceProgram {
  /** Starts the application, for the first time or after a kill. */
  start(settings: DeviceSettings): Promise<void>;
  /** Sets the clock so many milliseconds ahead of the true time. */
  setClockLead(milliseconds: number): void;
  /** Stores a new document, or what the user has changed of one, as a form does. Answers the whole row. */
  save(table: string, values: DocumentRecord, before?: StoredDocument): Promise<StoredDocument>;
  /** All documents of a table, deleted ones included. */
  read(table: string): Promise<StoredDocument[]>;
  /** Keeps a picture as a capture does, and answers what documents say of it. */
  keepPicture(table: string, field: string, text: string): Promise<DocumentRecord>;
  /** Likewise for a film. */
  keepFilm(table: string, field: string, text: string): Promise<DocumentRecord>;
  /** The texts of the pictures or films in a media value, or "not here: " and what it says in place of a file. */
  readPictures(value: unknown): Promise<string[]>;
  /** Runs one synchronisation, and answers why it failed or an empty text. */
  synchronize(settings: object): Promise<string>;
}
