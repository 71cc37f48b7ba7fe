/** The values of a document by column name. */
export type DocumentRecord = Record<string, unknown>;

/** A row of a project table, with its related documents nested in it when they were asked for. */
export interface StoredDocument extends DocumentRecord {
  xxx_id: number;
  xxx_table: string;
  /** In seconds since 1970. */
  xxx_last_update: number;
  /** 1 for a document that its user deleted. */
  xxx_deleted: number;
}

/** What a filter piece says. A plain record does too. */
export interface DocumentFilter {
  key?: string | null;
  evalKeyWithoutDocument?: string | null;
  evalKey?: string | null;
  value?: unknown;
  evalValueWithoutDocument?: string | null;
  evalValue?: string | null;
  valueAsLike?: boolean | null;
  isDismissed?: boolean | null;
}

/** What a sort piece says. A plain record does too. */
export interface DocumentSort {
  key?: string | null;
  order?: string | null;
  isDismissed?: boolean | null;
}

/** The filters of a read: those that the database decides, and those that take the document in hand. */
export interface SplitFilters {
  sqlFilters: DocumentFilter[];
  loopFilters: DocumentFilter[];
}

/** Which documents of a table to read, and how. */
export interface DocumentQuery {
  table: string;
  filters?: DocumentFilter[];
  sorts?: DocumentSort[] | null;
  /** What the expressions of the filters may name. */
  context?: object;
  /** Whether each document holds its related documents, and these theirs. */
  withRelations?: boolean;
  /** The most documents to read; all when absent or 0. */
  limit?: number | null;
  /** Leaves deleted documents out when it is false, and only then. */
  includeDeleted?: boolean;
}

/** What became of a write, told when it is durable. */
export interface WriteResult {
  result: 'success' | 'error';
  /** Why the write failed, or that it left documents out; empty when all are stored. */
  message: string;
  /** The document as it is stored now. An empty list after a failure, absent when many were written. */
  document?: StoredDocument | never[];
  /** How many documents were written, when many were given. */
  rows?: number;
}

/** As the value of a filter, asks for any that is present. */
export const ANY_VALUE = '_notNull';

/** The unique key of a document that the back end does not know yet. */
export const DEFAULT_API_KEY_VALUE = -1;

/** Marks either column of a relation that leads nowhere. */
export const DEFAULT_LOCAL_KEY_VALUE = -2;
