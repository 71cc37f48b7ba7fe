import {
  catchError,
  concatMap,
  defer,
  from,
  map,
  of,
  reduce,
  tap,
  throwError,
  toArray,
} from 'rxjs';
import type { Observable, OperatorFunction } from 'rxjs';
import { tellLostCaptures } from '#lib/actions/capture/tell-lost-captures';
import type { TableField } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { inTurn } from '#lib/shared/utils/in-turn';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isStructured } from '#lib/storage/database/table-columns';
import { changeMedia, findMedia, getStoredFiles } from '#lib/storage/files/media-in-values';
import { isInputMedia } from '#lib/storage/files/media-value';
import type {
  CapturedFile,
  InputMedia,
  LocalFile,
  MediaEntry,
  MediaPart,
  StoredMedia,
} from '#lib/storage/files/media-value';
import { FileManagerService } from '#variant/storage/files/file-manager.service';

/** The order in which the files of an entry are saved. */
const PARTS: MediaPart[] = ['thumb', 'picture', 'video'];

/**
 * What each capture was stored as, by the document that holds it, and each entry of which a duplicate has a
 * copy. A form may be saved again and again with the same ones in it, into the same document or into another.
 */
const storedEntries = new WeakMap<MediaEntry, Map<unknown, StoredMedia>>();

/**
 * What others have added to documents while forms were open, by the document of the form. It never stood in
 * the form, so its user has not removed it there.
 */
const unseenEntries = new WeakMap<DocumentRecord, MediaEntry[]>();

/** A document that a form edits. */
interface EditedDocument {
  /** The record with which the form goes on after each submission. */
  document: DocumentRecord;
  /** How the form opened it, or has stored it last. */
  opened: DocumentRecord;
  /** How it is now. */
  row: DocumentRecord;
}

/** The pictures and videos in one submission of a form. Nothing is deleted before the document is written. */
export class MediaSubmission {
  private readonly fileManager = StaticServiceAccessor.getService('fileManagerService');
  private readonly database = StaticServiceAccessor.getService('databaseSQLService');
  /** Stands for a new document until that has a name. */
  private readonly owner: unknown;
  // What this submission has made, to be taken back when it fails:
  private readonly noted: MediaEntry[] = [];
  private readonly files = new Map<string, LocalFile>();
  private hasLostCaptures = false;

  /** Only a document that is there already is `edited`. */
  constructor(
    private readonly table: string,
    private readonly edited?: EditedDocument,
  ) {
    this.owner = edited ? getDocumentName(edited.row) : this;
  }

  /** Emits what a field holds for a value of the form; `origin` is what a duplicate holds there. */
  store(field: string, value: unknown, origin: unknown): Observable<unknown> {
    const type = this.fields.find(({ name }) => name === field)?.type;
    const isMediaField = type === 'IMAGE' || type === 'VIDEO';
    const findCopy = (entry: MediaEntry) =>
      isInputMedia(entry) ? undefined : storedEntries.get(entry)?.get(this.owner);
    if (
      !isMediaField &&
      !findMedia(value).some((entry) => isInputMedia(entry) || findCopy(entry))
    ) {
      return of(value);
    }
    // The form of a duplicate still shows the files of the original.
    return changeMedia(value, (entry) => of(findCopy(entry) ?? entry)).pipe(
      concatMap((own) => (isMediaField ? this.mergeEntries(field, own, origin) : of(own))),
      concatMap((merged) =>
        changeMedia(merged, (entry) =>
          isInputMedia(entry) ? this.storeCapture(field, entry) : of(entry),
        ),
      ),
    );
  }

  /** Gives a duplicate files of its own, so that neither document can take them from the other. */
  copyKeptFiles(document: DocumentRecord): Observable<unknown> {
    const isOwn = (entry: MediaEntry) =>
      getStoredFiles(entry).some(({ fileName }) => this.files.has(fileName));
    return inTurn(document, this.fields.filter(isStructured), ({ name }) =>
      changeMedia(document[name], (entry) =>
        isOwn(entry)
          ? of(entry)
          : this.copyEntry(name, entry as StoredMedia).pipe(tap((copy) => this.note(entry, copy))),
      ).pipe(tap((value) => (document[name] = value))),
    );
  }

  /** The document is written: removes the files that it had and does not need any more. */
  finish(document: DocumentRecord, formValue: Record<string, unknown>): Observable<unknown> {
    const name = getDocumentName(document);
    for (const entry of this.noted) {
      const entries = storedEntries.get(entry);
      entries?.set(name, entries.get(this.owner) as StoredMedia);
    }
    if (this.hasLostCaptures) {
      tellLostCaptures();
    }
    const needed = new Set(findFiles(Object.values(document)).map(({ fileName }) => fileName));
    const held = findFiles(Object.keys(formValue).map((key) => this.edited?.opened[key]));
    const removed = held.filter(({ fileName }) => !needed.has(fileName));
    return this.forgetFiles().pipe(
      concatMap(() =>
        inTurn(null, removed, (file) => this.fileManager.deleteFile(file).pipe(ignoreFailure())),
      ),
    );
  }

  /** The document is not written: the captures stay in the form, and can be stored again. */
  undo(): Observable<unknown> {
    this.noted.forEach((entry) => storedEntries.get(entry)?.delete(this.owner));
    return inTurn(null, [...this.files.values()], (file) =>
      this.fileManager.takeBack(file).pipe(ignoreFailure()),
    ).pipe(concatMap(() => this.forgetFiles()));
  }

  /** From here on the files are those of the document, or gone. */
  private forgetFiles(): Observable<unknown> {
    return this.files.size > 0
      ? this.database.forgetNewFiles([...this.files.keys()]).pipe(ignoreFailure())
      : of(null);
  }

  private get fields(): TableField[] {
    return StaticConfig.databaseManager.tables[this.table]?.fields ?? [];
  }

  /**
   * Emits the entries that the form holds, and those that a synchronisation has added since it opened.
   * What it has removed since goes, unless its files are still there.
   */
  private mergeEntries(field: string, value: unknown, origin: unknown): Observable<MediaEntry[]> {
    const { document = {}, opened, row } = this.edited ?? {};
    // A duplicate can't have what is not on this device.
    const findAll = this.edited ? findEntries : findMedia;
    const entries = findAll(value);
    const before = findStored(findAll(opened ? opened[field] : origin));
    const stored = findStored(findAll(row ? row[field] : origin));
    const isStranger = (entry: MediaEntry) => !isIn(entry, before) && !isIn(entry, stored);
    if (findStored(findMedia(value)).some(isStranger)) {
      throw new Error('media do not exist in document - should not append');
    }
    const unseen = unseenEntries.get(document) ?? [];
    const added = stored.filter(
      (entry) => (!isIn(entry, before) || isIn(entry, unseen)) && !isIn(entry, entries),
    );
    unseenEntries.set(document, [...unseen, ...added]);
    return from(entries).pipe(
      concatMap((entry) =>
        isInputMedia(entry) || isIn(entry, stored)
          ? of(entry)
          : this.hasFiles(entry).pipe(concatMap((isThere) => (isThere ? [entry] : []))),
      ),
      toArray(),
      map((kept) => [...kept, ...added]),
    );
  }

  private hasFiles(entry: StoredMedia): Observable<boolean> {
    return from(getStoredFiles(entry)).pipe(
      concatMap((file) => this.fileManager.hasFile(file)),
      reduce((isThere, hasFile) => isThere || hasFile, false),
    );
  }

  private storeCapture(field: string, capture: InputMedia): Observable<StoredMedia | null> {
    return defer(() => {
      if (this.fileManager.isLost(capture)) {
        this.hasLostCaptures = true;
        return of(null);
      }
      const entries = storedEntries.get(capture) ?? new Map<unknown, StoredMedia>();
      const [ofAnother] = entries.values();
      const known = entries.get(this.owner);
      if (known) {
        return of(known);
      }
      return (ofAnother ? this.copyEntry(field, ofAnother) : this.saveEntry(field, capture)).pipe(
        tap((entry) => this.note(capture, entry)),
      );
    });
  }

  private note(entry: MediaEntry, stored: StoredMedia | null): void {
    if (stored) {
      const entries = storedEntries.get(entry) ?? new Map<unknown, StoredMedia>();
      storedEntries.set(entry, entries.set(this.owner, stored));
      this.noted.push(entry);
    }
  }

  private saveEntry(field: string, capture: InputMedia): Observable<StoredMedia | null> {
    return this.makeEntry(field, capture, (part, name) => {
      const { fileMobile, fileWeb } = capture[part] as CapturedFile;
      // Each build has captures of its own kind.
      return this.fileManager.saveFile((fileMobile ?? fileWeb) as never, name, 'media', part);
    }).pipe(
      catchError((error: unknown) => {
        console.error('error during saveNewMediaAndUpdateDoc', error);
        return throwError(() => error);
      }),
    );
  }

  /** What is not on this device can't be copied, and is left out. */
  private copyEntry(field: string, entry: StoredMedia): Observable<StoredMedia | null> {
    return this.makeEntry(field, entry, (part, name) =>
      this.fileManager.copyFile(entry[part] as LocalFile, name).pipe(ignoreFailure()),
    );
  }

  /** Makes a file for each part that the source has. Emits null when there is none. */
  private makeEntry(
    field: string,
    source: MediaEntry,
    makeFile: (part: MediaPart, name: string) => Observable<LocalFile | null>,
  ): Observable<StoredMedia | null> {
    const entry: StoredMedia = {};
    const parts = PARTS.filter((part) => source[part]);
    return inTurn(entry, parts, (type) =>
      defer(() => {
        const code = StaticConfig.configCode ?? '';
        const name = FileManagerService.getMediaFileNameFromField(field, this.table, code, 'png');
        // What the key-value store holds has no row, and stays.
        const note = this.table ? this.database.noteNewFile(this.table, name) : of(null);
        return note.pipe(concatMap(() => makeFile(type, name)));
      }).pipe(
        tap((file) => {
          if (file) {
            entry[type] = { type, fileName: file.fileName, origin: 'media' };
            this.files.set(file.fileName, entry[type]);
          }
        }),
      ),
    ).pipe(map(() => (Object.keys(entry).length > 0 ? entry : null)));
  }
}

function getDocumentName({ xxx_table, xxx_id }: DocumentRecord): string {
  return `${String(xxx_table)}/${String(xxx_id)}`;
}

/** Those of a media field. Of what others have taken, some have only the names that the back end gave them. */
function findEntries(value: unknown): MediaEntry[] {
  return Array.isArray(value)
    ? value.filter((entry) => typeof entry === 'object' && entry !== null)
    : findMedia(value);
}

function findStored(entries: MediaEntry[]): MediaEntry[] {
  return entries.filter((entry) => !isInputMedia(entry));
}

function findFiles(values: unknown[]): LocalFile[] {
  return findMedia(values).flatMap(getStoredFiles);
}

function isIn(entry: MediaEntry, entries: MediaEntry[]): boolean {
  return entries.some((other) => PARTS.every((part) => isSameFile(entry[part], other[part])));
}

function isSameFile(one?: Partial<LocalFile>, other?: Partial<LocalFile>): boolean {
  return (
    one === other ||
    (!!one?.fileName &&
      one.fileName === other?.fileName &&
      one.origin === other.origin &&
      one.type === other.type)
  );
}

/** The document counts, and it is written, or will be, whatever becomes of one old file. */
function ignoreFailure<Value>(): OperatorFunction<Value, Value | null> {
  return catchError((error: unknown) => {
    console.warn('A file was left as it is', error);
    return of(null);
  });
}
