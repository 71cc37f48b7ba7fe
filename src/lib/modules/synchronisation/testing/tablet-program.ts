import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';

/** A project as a tag delivers it. */
export interface OpenedProject {
  code: string;
  apiBaseUrl: string;
  globalConfig: ProjectConfiguration['globalConfig'];
}

/** What a test asks of a device without screens on which several people sign in. */
export interface TabletProgram {
  /** Makes a new device of it. */
  erase(identityEndpoint: string): void;
  /** Starts the application, for the first time or after it has ended. */
  start(): Promise<void>;
  setOnline(isOnline: boolean): void;
  open(project: OpenedProject): void;
  /** Whether the protected pages open. */
  isSignedIn(): Promise<boolean>;
  readValue(key: string): unknown;
  storeValue(key: string, value: string): void;
  storeSecret(key: string, value: string): void;
  /** Runs these actions as a press does. Answers what failed. */
  run(pieces: StoredPiece[]): Promise<string[]>;
  /** The documents of every database, with the name of its user. */
  readDatabases(table: string): Promise<{ user: string; rows: DocumentRecord[] }[]>;
}
