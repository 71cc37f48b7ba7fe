import type { Table } from '#lib/documents/config-document';
import { DEFAULT_API_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { compareDocuments, dateAfter, isDeleted } from './compare-documents';
import type { Exchange } from './compare-documents';
import { getFilesToDownload, getMediaFields } from './media-files';
import type { ElementToCreateLocaly, TablePlan } from './sync-plan';

export interface LocalTable {
  table: Table;
  /** Deleted ones included. */
  documents: StoredDocument[];
  /** By local id. */
  exchanges: Map<number, RowExchange>;
}

export interface RowExchange extends Exchange {
  /** How often the row has changed; the number only tells whether it does so again. */
  changes: number;
  /** The last version that both sides held, if the row has changed since. Older changes have none. */
  before?: DocumentRecord;
  /** The last version that the back end has answered, while nobody has seen it there. */
  answered?: DocumentRecord;
}

export interface TableSettings {
  /** The field that matches a document with the back end. */
  uniqKey: string;
  downloadPicturesAndThumbs: boolean;
  /** The address of a file that the back end calls by this name, if it has one. */
  getMediaUrl(name: string): string | undefined;
}

/** Compares the documents that both sides hold of a table. Matched documents may be dated anew. */
export function organizeTable(
  { table: { name: table, fields }, documents, exchanges }: LocalTable,
  webDocuments: readonly DocumentRecord[],
  { uniqKey, downloadPicturesAndThumbs, getMediaUrl }: TableSettings,
): TablePlan {
  const plan = createTablePlan();
  const mediaFields = getMediaFields(fields);
  const documentsByKey = new Map<unknown, StoredDocument>();
  for (const document of documents) {
    if (!documentsByKey.has(document[uniqKey])) {
      documentsByKey.set(document[uniqKey], document);
    }
  }

  const toElementFromWeb = (elementFromWeb: DocumentRecord): ElementToCreateLocaly => {
    // Nobody sees the pictures of a deleted document.
    const shownFields = isDeleted(elementFromWeb) ? [] : mediaFields;
    const filesToDownload = getFilesToDownload(shownFields, elementFromWeb, getMediaUrl);
    return { table, elementFromWeb, filesToDownload, downloadPicturesAndThumbs };
  };
  const handledKeys = new Set<unknown>();
  for (const elementFromWeb of webDocuments) {
    const key = elementFromWeb[uniqKey];
    if (handledKeys.has(key)) {
      continue;
    }
    handledKeys.add(key);
    const elementFromDb = documentsByKey.get(key);
    if (!elementFromDb) {
      plan.elementsToCreateLocaly.push(toElementFromWeb(elementFromWeb));
      continue;
    }
    const exchange = exchanges.get(elementFromDb.xxx_id);
    switch (compareDocuments(elementFromDb, elementFromWeb, exchange)) {
      case 'SameTime':
        plan.elementsUpToDate.push({ table, elementFromWeb, elementFromDb });
        break;
      case 'localMoreRecent':
        plan.elementsToUpdateOnWeb.push({ table, elementFromWeb, elementFromDb });
        break;
      default:
        plan.elementsToUpdateLocaly.push({
          ...toElementFromWeb(elementFromWeb),
          elementFromDb,
          changes: exchange?.changes ?? 0,
        });
    }
  }

  for (const elementFromDb of documents) {
    const key = elementFromDb[uniqKey];
    const exchange = exchanges.get(elementFromDb.xxx_id);
    if (isMissing(key)) {
      plan.elementsToCreateOnWeb.push({ table, elementFromDb });
    } else if (!handledKeys.has(key) && !exchange?.isChanged) {
      const changes = exchange?.changes ?? 0;
      plan.elementsToDeleteLocaly.push({ table, elementFromDb, changes });
    } else if (!handledKeys.has(key) && elementFromDb.xxx_deleted !== 1) {
      const versionBefore = exchange?.answered ?? exchange?.before;
      if (exchange && versionBefore) {
        const { xxx_last_update } = elementFromDb;
        elementFromDb.xxx_last_update = dateAfter(xxx_last_update, exchange.time ?? 0);
        const elementFromWeb = {};
        plan.elementsToUpdateOnWeb.push({ table, elementFromDb, elementFromWeb, versionBefore });
      }
    }
  }
  return plan;
}

export function createTablePlan(): TablePlan {
  return {
    elementsToCreateLocaly: [],
    elementsToUpdateOnWeb: [],
    elementsToUpdateLocaly: [],
    elementsToDeleteLocaly: [],
    elementsToCreateOnWeb: [],
    elementsUpToDate: [],
  };
}

/** Whether the back end never gave the document a key. A column of texts says so with a text. */
export function isMissing(key: unknown): boolean {
  return !key || Number(key) === DEFAULT_API_KEY_VALUE;
}
