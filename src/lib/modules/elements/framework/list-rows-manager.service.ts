import { Injectable, inject } from '@angular/core';
import { defaultIfEmpty, forkJoin, map, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import type { Sort } from '#lib/actions/helpers/sort/sort.definition';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { DocumentFilter, DocumentSort, StoredDocument } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { AccessStoreService } from '#lib/storage/store/access-store.service';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    listRowsManagerService: ListRowsManagerService;
  }
}

/** A document with the page data that its row reads: those of the page, with the document in them. */
export interface ListRow {
  document: StoredDocument;
  pageData: PageData & { document: StoredDocument };
}

/** Where a list finds its rows. */
export interface ListSource {
  database: string | null;
  /** Tables to read in place of `database`, each with filters of its own. */
  multipleTable: { databaseNme: string; filters?: Filter[] | null; isDismissed?: boolean }[] | null;
  filters?: Filter[] | null;
  sort?: Sort[] | null;
}

/** Where a drop-down question finds its options. */
export interface DropDownSource {
  databaseOptions: { database: string; filters?: Filter[] | null; sort?: Sort[] | null };
}

/** One read of documents. */
interface TableRead {
  table: string;
  filters: DocumentFilter[];
  limit?: number;
  /** Whether the documents hold those that they relate to; they do when absent. */
  withRelations?: boolean;
}

/** A limit then cuts off the oldest documents. */
const NEWEST_FIRST: DocumentSort[] = [{ key: 'xxx_id', order: 'desc' }];

/** Reads the rows of lists and the options of drop-down questions. */
@Injectable({ providedIn: 'root' })
export class ListRowsManagerService {
  private readonly accessStoreService = inject(AccessStoreService);
  private readonly evalService = inject(EvalService);

  /** It comes with the first list, and so later than the other services that have a name. */
  constructor() {
    StaticServiceAccessor.setService('listRowsManagerService', this);
  }

  /** Emits the rows each time the documents are read. Several tables ignore the list's own filters. */
  getRowsObsForList(
    { database, multipleTable, filters, sort }: ListSource,
    pageData: PageData,
    extraFilters: Filter[] = [],
  ): Observable<ListRow[]> {
    const listed = multipleTable ?? (database ? [{ databaseNme: database }] : null);
    if (!listed) {
      console.warn('multipleTable or database should be defined');
      return of([]);
    }
    const tables = withoutDismissed(listed);
    const listFilters = [...(filters ?? []), ...extraFilters];
    const reads = tables.map((table) => ({
      table: table.databaseNme,
      filters: listed.length === 1 ? listFilters : (table.filters ?? []),
    }));
    return this.getDocuments(reads, withoutDismissed(sort), pageData).pipe(
      map((documents) => createRows(documents, pageData)),
    );
  }

  /** Emits at most as many rows as the limit says, each time the documents are read. */
  getRowsObsForDropDown(
    { databaseOptions: { database, filters, sort } }: DropDownSource,
    pageData: PageData,
    limit: number,
    extraFilters: DocumentFilter[] = [],
  ): Observable<ListRow[]> {
    const sorts = withoutDismissed(sort);
    const expressions: DocumentFilter[] = [...(filters ?? []), ...sorts];
    const read = {
      table: database,
      filters: [...extraFilters, ...(filters ?? [])],
      limit,
      // Only expressions can name what the documents relate to, and reading it takes twice the time.
      withRelations: expressions.some(({ evalKey, evalValue }) => evalKey || evalValue),
    };
    return this.getDocuments([read], sorts, pageData).pipe(
      map((documents) =>
        documents.map((document) => ({ document, pageData: { ...pageData, document } })),
      ),
    );
  }

  private getDocuments(
    reads: TableRead[],
    sorts: Sort[],
    pageData: PageData,
  ): Observable<StoredDocument[]> {
    return reads
      .reduce<Observable<StoredDocument[]>>(
        (documents, read) =>
          documents.pipe(
            switchMap((before) =>
              this.readTable(read, sorts, pageData).pipe(map((found) => [...before, ...found])),
            ),
          ),
        of([]),
      )
      .pipe(switchMap((documents) => this.sortDocuments(documents, sorts, pageData)));
  }

  private readTable(
    { table, filters, limit, withRelations = true }: TableRead,
    sorts: Sort[],
    pageData: PageData,
  ): Observable<StoredDocument[]> {
    const hasOrder = !limit || sorts.some(({ key }) => key);
    // A read that failed must not look as if there were no documents.
    return this.accessStoreService.getDocumentsOrFail(
      table,
      filters,
      hasOrder ? sorts : NEWEST_FIRST,
      { pageData },
      withRelations,
      limit,
    );
  }

  /** The newest documents come first, unless there are sort keys. */
  private sortDocuments(
    documents: StoredDocument[],
    sorts: Sort[],
    pageData: PageData,
  ): Observable<StoredDocument[]> {
    if (sorts.length === 0) {
      return of(documents.sort((one, other) => other.xxx_id - one.xxx_id));
    }
    // The database has already sorted by the keys that are columns, and sorting keeps that order.
    const evaluatedSorts = sorts.filter(({ evalKey }) => evalKey);
    if (evaluatedSorts.length === 0 || documents.length === 0) {
      return of(documents);
    }
    const evaluations = documents.map((document) => {
      const bindings = { pageData: { ...pageData, document } };
      return forkJoin(
        evaluatedSorts.map(({ evalKey }) =>
          this.evalService.getValue(evalKey ?? '', bindings).pipe(defaultIfEmpty(undefined)),
        ),
      ).pipe(map((values) => ({ document, values })));
    });
    return forkJoin(evaluations).pipe(
      map((sortables) =>
        sortables
          .sort((one, other) => compareValues(one.values, other.values, evaluatedSorts))
          .map(({ document }) => document),
      ),
    );
  }
}

/** The first sort key on which the values differ decides. */
function compareValues(values: unknown[], otherValues: unknown[], sorts: Sort[]): number {
  for (const [index, { order }] of sorts.entries()) {
    const value = values[index] as number;
    const otherValue = otherValues[index] as number;
    if (value !== otherValue && (order === 'asc' || order === 'desc')) {
      const isGreater = value > otherValue;
      if (isGreater || value < otherValue) {
        return isGreater === (order === 'asc') ? 1 : -1;
      }
    }
  }
  return 0;
}

function createRows(documents: StoredDocument[], pageData: PageData): ListRow[] {
  // Each row gets a copy of its own, made from one text. The document takes the place of an outer one.
  const text = JSON.stringify({ ...pageData, document: undefined });
  return documents.map((document) => ({
    document,
    pageData: { ...(JSON.parse(text) as PageData), document },
  }));
}
