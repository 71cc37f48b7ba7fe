import type { ViewContainerRef } from '@angular/core';
import type { DocumentRecord } from '#lib/documents/document-types';

/** Variables that flows carry from page to page, by flow name. */
export type FlowData = Record<string, Record<string, unknown>>;

/** The data of one shown page. It is shared and changed in place, never copied. */
export interface PageData {
  currentRoute: string;
  entryData: EntryData;
  /** The live map of the transfer service. */
  flowData: FlowData;
  /** Only in the page data of a list row: the row's document. */
  document?: DocumentRecord;
}

/** What a page was handed when it opened: these members, and whatever the flows read. */
export interface EntryData {
  /** How a form on the page opens. */
  formData?: Partial<FormData>;
  pictureData?: PictureData;
  videoData?: VideoData;
  barcodeData?: BarcodeData;
  /** Only for the items of a picture collection: that item. */
  collectionData?: unknown;
  [key: string]: unknown;
}

/** The state of a form, as it hands it to actions. */
export interface FormData {
  formType: 'new' | 'edit' | 'duplicate';
  /** The document that the form edits; an empty record for a new one. */
  baseDocument: DocumentRecord;
  inProgressFormValue: Record<string, unknown>;
  formId: string;
  /** Whether the form took its type and base document from the page data. */
  usePageData?: boolean;
  /** Absent until somebody has checked the form. */
  formInvalid?: boolean;
  /** In entry data: the field that a value brought back from another page fills. */
  formFieldKeyToUpdate?: string;
}

export interface PictureData {
  picturePath?: string;
  padPath?: string;
  thumbPath?: string;
  pictureOrientation?: number;
  pictureBlob?: Blob;
  thumbBlob?: Blob;
}

export interface VideoData {
  videoPath?: string;
  videoBlob?: Blob;
  questionKey?: string;
}

export interface BarcodeData {
  /** Missing when the user gave up. */
  text?: string;
  format: string;
}

/** Who signed in to the project's user pool during a run. */
export interface LoginData {
  userName: string;
  password: string;
  name?: string;
  id?: string;
}

/** What started a run of actions, and with what. Every action of the run reads and writes the same one. */
export class Context {
  /** The page on which the run starts; for a link, the page being left. */
  currentRoute?: string;
  previousPageEntryData?: EntryData;
  /** What started the run, such as "button", "Form", "list" or "backButton". */
  OriginElement?: string;
  formData?: FormData;
  /** The form field that a captured picture, video or barcode fills. */
  formFieldKeyToUpdate?: string;
  /** The control of that field, since the rows of a collection share their keys. */
  controlId?: string;
  /** The media question that the run is about. */
  formFieldKeyToUse?: string;
  pictureData?: PictureData;
  videoData?: VideoData;
  /** The entry of a media value that the run shows. */
  mediaData?: unknown;
  barcodeData?: BarcodeData;
  selectedDocument?: DocumentRecord;
  /** The document that an earlier action of the run stored. */
  submitedDocument?: DocumentRecord;
  loginData?: LoginData;
  /** Where a modal opened by the run is attached. */
  OriginVcRef?: ViewContainerRef | null;

  /** Takes over these members and no other. All of them then exist, since expressions name them. */
  constructor(source: Context = {}) {
    this.currentRoute = source.currentRoute;
    this.previousPageEntryData = source.previousPageEntryData;
    this.OriginElement = source.OriginElement;
    this.formData = source.formData;
    this.formFieldKeyToUpdate = source.formFieldKeyToUpdate;
    this.controlId = source.controlId;
    this.formFieldKeyToUse = source.formFieldKeyToUse;
    this.pictureData = source.pictureData;
    this.videoData = source.videoData;
    this.mediaData = source.mediaData;
    this.barcodeData = source.barcodeData;
    this.selectedDocument = source.selectedDocument;
    this.submitedDocument = source.submitedDocument;
    this.loginData = source.loginData;
    this.OriginVcRef = source.OriginVcRef ?? null;
  }
}
