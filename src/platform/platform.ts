import type { Observable } from 'rxjs';

/** What a browser or a phone gives to the application. `#platform` holds the one of the running build. */
export interface Platform {
  readonly settings: Settings;
  readonly secureStore: SecureStore;
  readonly tokens: Tokens;
  readonly files: FileStore;
  readonly databases: Databases;
  readonly device: Device;
  readonly sendForm: SendForm;

  /** Reads what the synchronous members answer from; the host waits for it before it starts the application. */
  start(): Promise<void>;
}

/** Posts a form, however long that takes. Fails when nothing moves any more. */
export type SendForm = (
  url: string,
  headers: Record<string, string>,
  form: FormData,
) => Promise<FormAnswer>;

export interface FormAnswer {
  status: number;
  text: string;
}

/** What only a phone gives. */
export interface PhonePlatform extends Platform {
  readonly uploads: Uploads;
}

/** Texts that survive a restart, answered at once and written through to the disk. */
export interface Settings {
  get(key: string): string | null;
  /** Fails when the storage is full. */
  set(key: string, value: string): void;
  remove(key: string): void;
  keys(): string[];
}

/** Secrets of the signed-in user: encrypted on the disk of a phone, in memory only in a browser. */
export type SecureStore = Settings;

/** What keeps users signed in: encrypted on the disk, also in a browser. */
export type Tokens = Settings;

/** The application's own files, by name or by folder and name ("MEDIA_code/picture.png"). Which files exist is known at once; contents take a while. */
export interface FileStore {
  exists(name: string): boolean;
  names(): string[];
  read(name: string): Promise<Blob | null>;
  /** Replaces a file of the same name; answers when the content is durable. */
  write(name: string, content: Blob): Promise<void>;
  /** Fails when there is no such file, or already one of the new name. */
  rename(name: string, newName: string): Promise<void>;
  remove(name: string): Promise<void>;
  /** An address under which the page can show the file, or null while there is none; valid until the file changes. */
  url(name: string): Promise<string | null>;
}

export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;

/**
 * Values for the question marks of a statement, in order. Documents are not typed: a missing value
 * is stored as null, a switch as 1 or 0, and anything structured is refused.
 */
export type SqlParameters = readonly unknown[];

export interface SqlStatement {
  sql: string;
  parameters?: SqlParameters;
}

/**
 * SQLite databases, by name. One tab of a browser has a database open at a time: `open` in another
 * one tells the user so, and goes on when the first is closed.
 */
export interface Databases {
  exists(name: string): boolean;
  names(): string[];
  open(name: string): Promise<SqlDatabase>;
  remove(name: string): Promise<void>;
}

/**
 * One open database. It does what it is asked for in that order, and answers a write when it is durable.
 * Writes that wait together share the wait for the disk, so a thousand at once need no other call.
 */
export interface SqlDatabase {
  readonly name: string;
  /** Runs one reading statement and answers its rows. */
  select(sql: string, parameters?: SqlParameters): Promise<SqlRow[]>;
  /** Runs one writing statement. */
  run(sql: string, parameters?: SqlParameters): Promise<SqlWriteResult>;
  /**
   * Runs statements as one transaction: all of them or none. With a text that has a transaction of its
   * own, or can't be in one, each runs by itself.
   */
  transaction(statements: SqlStatement[]): Promise<SqlWriteResult[]>;
}

export interface SqlWriteResult {
  lastInsertId: number;
  changes: number;
  /** What the statement read, when it reads as well. */
  rows: SqlRow[];
}

export type ConnectionType = 'none' | 'wifi' | 'mobile' | 'ethernet' | 'bluetooth';

/** The device itself: what it is, what happens to it, and what it can be asked to do. */
export interface Device {
  readonly description: DeviceDescription;
  /** The language with its region, such as "fr-FR". */
  language(): string;
  connectionType(): ConnectionType;
  /** The hardware back button. A listener calls `preventDefault` on the press to keep the application open. */
  readonly backPress: Observable<BackPress>;
  readonly orientationChange: Observable<Orientation>;
  readonly lowMemory: Observable<void>;
  exit(): void;
  showToast(text: string, milliseconds: number): void;
}

export type Orientation = 'portrait' | 'landscape';

export interface BackPress {
  preventDefault(): void;
}

export interface DeviceDescription {
  type: string;
  manufacturer: string;
  model: string;
  os: string;
  osVersion: string;
  uuid: string;
}

/** Sends files of the application without loading them into the page. */
export interface Uploads {
  /** Emits what became of the upload, a failure too, and completes. */
  post(request: UploadRequest, parts: readonly UploadPart[]): Observable<UploadEvent>;
}

export interface UploadRequest {
  url: string;
  headers: Record<string, string>;
  /** Uploads of one session stand together where the phone lists them, each with its description. */
  session: string;
  description: string;
}

/** A text, or the file of this name in the file store. */
export type UploadPart =
  { name: string; value: string } | { name: string; mimeType: string; filename: string };

export interface UploadEvent {
  type: 'responded' | 'error';
  /** Of the answer, if one came: a refusal is an error with an answer. */
  status?: number;
  body?: string;
  /** Why no answer came. */
  reason?: string;
}
