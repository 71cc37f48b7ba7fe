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
  readonly camera: Camera;
  readonly pictures: Pictures;
  /** Answers when the browser keeps no files and settings any more until the page is loaded anew. */
  readonly storageEnd: Promise<void>;

  /**
   * Has the browser keep the data when its disk runs full, too. Some browsers ask the user, who knows what it is
   * about when he has just saved something. It need not be answered.
   */
  askForLastingStorage(): void;

  /** Reads what the synchronous members answer from; the host waits for it before it starts the application. */
  start(): Promise<void>;
}

/**
 * Posts a form, however long that takes. Fails when nothing moves any more, and for "manual" also when the
 * server leads elsewhere with it.
 */
export type SendForm = (
  url: string,
  headers: Record<string, string>,
  form: FormData,
  redirect?: 'follow' | 'manual',
) => Promise<FormAnswer>;

export interface FormAnswer {
  status: number;
  text: string;
}

/** What only a phone gives. */
export interface PhonePlatform extends Platform {
  readonly uploads: Uploads;
  readonly gallery: Gallery;
  readonly sharing: Sharing;
  readonly rotation: ScreenRotation;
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
  /**
   * Writes files that the next start removes, unless they were renamed by then: all of them, or none.
   * Fails while there is only room for them. Renaming takes some for a moment, and so does whatever else
   * the user wants to save.
   */
  writeTemporary(contents: Record<string, Blob>): Promise<void>;
  /** The next start removes the file, unless it was renamed by then. */
  makeTemporary(name: string): Promise<void>;
  /** Removes the file, unless it was renamed. */
  removeTemporary(name: string): Promise<void>;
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
  /** Why this page can keep none, as the key of its text; null when it can. */
  readonly obstacle: 'needs_https' | 'needs_ordinary_window' | 'needs_webassembly' | null;
  /** Names an open database that the browser, or somebody in it, has emptied. Older shells don't tell. */
  readonly emptied?: Observable<string>;
  /** Fetches what the first opening would wait for. */
  prepare(): void;
  exists(name: string): boolean;
  names(): string[];
  open(name: string): Promise<SqlDatabase>;
  /** Lends an empty database in memory, which is gone when the work is done. */
  tryOut<Result>(work: (database: SqlDatabase) => Promise<Result>): Promise<Result>;
  /** Closes all that are open, so that other tabs can open them. Who still writes there opens his for a moment. */
  closeAll(): Promise<unknown>;
  remove(name: string): Promise<void>;
  /** Keeps the files of a database under another name, which it answers. Its own name is free then. */
  putAside(name: string): Promise<string>;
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

export interface ScreenRotation {
  /** Turns the screen that way, or leaves it as it is now, however the device is held. */
  hold(orientation: Orientation | 'current'): void;
  /** Lets the screen turn with the device. */
  release(): void;
}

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
  redirect?: 'follow' | 'manual';
  /** Uploads of one session stand together where the phone lists them, each with its description. */
  session: string;
  description: string;
}

/** What the camera is opened for. */
export type CameraUse = 'picture' | 'video' | 'code';
export type CameraSide = 'back' | 'front';

export interface Camera {
  /** Loads what `open` needs, so that it is there at once, also when the network has gone. */
  prepare(use: CameraUse): Promise<void>;
  /**
   * Fails with the browser's own error, whose name tells why: "NotAllowedError" when the user refused,
   * or "NetworkError" when what it needs could not be loaded.
   */
  open(use: CameraUse, side?: CameraSide): Promise<OpenCamera>;
  /** Finds a code in a picture, or null. */
  readCode(picture: Blob): Promise<ScannedCode | null>;
}

/** A camera at work. It has to be closed. */
export interface OpenCamera {
  /** What the camera sees, live. */
  readonly view: HTMLVideoElement;
  readonly side: CameraSide;
  readonly hasOtherSide: boolean;
  readonly hasTorch: boolean;
  light(isOn: boolean): Promise<void>;
  /** In the full resolution of the camera. */
  takePicture(): Promise<Picture>;
  /** Films until it is told to stop. */
  record(): VideoRecording;
  /** Answers the first code that comes into view, with a beep; null when the camera was closed before. */
  findCode(): Promise<ScannedCode | null>;
  close(): void;
}

export interface VideoRecording {
  /** Fails when the camera was lost. */
  stop(): Promise<Blob>;
}

export interface ScannedCode {
  text: string;
  format: 'QR_CODE' | 'EAN_13';
}

/** A picture as the camera, a file or an editor gives it. A bitmap is used up by whoever takes it. */
export type Picture = Blob | ImageBitmap;

/** Exactly `width` and `height`, or the longer side `maxDim` with the proportions of the picture. */
export interface PictureSize {
  width?: number;
  height?: number;
  maxDim?: number;
  /** Leaves a picture alone that is small enough. */
  isOnlyReduced?: boolean;
}

export interface PictureChange {
  /** Its own size when absent. */
  size?: PictureSize;
  /** Turns the whole picture around its middle. */
  degrees?: number;
  /** JPEG when absent. */
  type?: string;
  /** From 0 to 100. */
  quality?: number;
}

/** Draws pictures anew, away from the thread of the page. */
export interface Pictures {
  /** Fetches what draws them, since the network may go. */
  prepare(): void;
  /**
   * Where the browser scrambles what is drawn, a file stays as it came, and what is no file fails with
   * the message "canvas_scrambled".
   */
  redraw(picture: Picture, change: PictureChange): Promise<Blob>;
}

/** The pictures that the phone holds already. */
export interface Gallery {
  /** Answers what the user chose; nothing when he gave up. */
  choose(isMultiple: boolean): Promise<File[]>;
}

/** Hands content to other applications through the sheet of the phone. */
export interface Sharing {
  canShare(content: SharedContent): boolean;
  /**
   * Answers when the user is done with the sheet, or false when it could not open: it does so only
   * within seconds of a press.
   */
  share(content: SharedContent): Promise<boolean>;
}

export interface SharedContent {
  text?: string;
  files?: File[];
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
