import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import type { MediaPart } from '#lib/storage/files/media-value';

/** A file of a picture or a video on the back end. */
export interface FileToDownload {
  /** The type of the field. */
  nature: string;
  type: MediaPart;
  /** None when the project's expression gave no address. */
  url: string | undefined;
}

/** By media field: the files of each entry, in the order of the entries. */
export type FilesByField = Record<string, FileToDownload[][]>;

interface Element {
  table: string;
}

/** A thumbnail that came without its picture. */
export interface FetchedThumbnail {
  field: string;
  fileName: string;
  /** What the back end calls the picture. */
  picture: string;
}

export interface ElementToCreateLocaly extends Element {
  elementFromWeb: DocumentRecord;
  filesToDownload: FilesByField;
  downloadPicturesAndThumbs: boolean;
  /** Those that were fetched for the document. */
  thumbnails?: FetchedThumbnail[];
}

/** A row as it was read. The changes tell whether it is still the same. */
interface ReadRow {
  elementFromDb: StoredDocument;
  changes: number;
}

export type ElementToUpdateLocaly = ElementToCreateLocaly & ReadRow;
export type ElementToDeleteLocaly = Element & ReadRow;

export interface ElementToCreateOnWeb extends Element {
  elementFromDb: StoredDocument;
}

export interface ElementToUpdateOnWeb extends ElementToCreateOnWeb {
  /** Empty for a document that the back end doesn't show. */
  elementFromWeb: DocumentRecord;
  /** Of such a document only what has changed since this version leaves. */
  versionBefore?: DocumentRecord;
}

export interface ElementUpToDate extends Element {
  elementFromWeb: DocumentRecord;
  elementFromDb: StoredDocument;
}

/** What is to be done with the documents of one table. */
export interface TablePlan {
  elementsToCreateLocaly: ElementToCreateLocaly[];
  elementsToUpdateOnWeb: ElementToUpdateOnWeb[];
  elementsToUpdateLocaly: ElementToUpdateLocaly[];
  elementsToDeleteLocaly: ElementToDeleteLocaly[];
  elementsToCreateOnWeb: ElementToCreateOnWeb[];
  elementsUpToDate: ElementUpToDate[];
}

/** What a synchronisation is about to do. Each planned table has a list under its name in every map. */
export type SyncPlan = { [List in keyof TablePlan]: Record<string, TablePlan[List]> } & {
  /** Each table comes after those that its relations lead to. */
  tablesOrder: string[];
};
