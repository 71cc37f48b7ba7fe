import { inject, Injectable, Injector } from '@angular/core';
import { defer, from, map, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  DocumentFilter,
  DocumentQuery,
  DocumentRecord,
  DocumentSort,
  StoredDocument,
  WriteResult,
} from '#lib/documents/document-types';
import { platform } from '#platform';
import type { SqlDatabase } from '#platform';
import type { PureSQLService } from './pure-sql.service';
import { fetchSqlStatements, getSqlStatements } from './sql-statements';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    databaseSQLService: DatabaseSQLService;
  }
}

/** The one entry to the local database of the project. One database is open at a time. */
@Injectable({ providedIn: 'root' })
export class DatabaseSQLService {
  private readonly injector = inject(Injector);

  /** Opens the database and brings its schema up to date; emits what came of each migration. */
  initAndMigrate(name: string): Observable<unknown[]> {
    StaticConfig.currentDbName = name;
    return this.initializeDataBase(name).pipe(switchMap(() => this.updateSchema()));
  }

  /** Opens the database, which is made when there is none. Its schema stays as it is. */
  initializeDataBase(name: string): Observable<SqlDatabase> {
    return this.use((sql) => sql.initializeDataBase(name));
  }

  /** Emits the name, or the next one that is free when the database belongs to another user. */
  findUserDatabase(name: string, user: string): Observable<string> {
    return this.use((sql) => sql.findUserDatabase(name, user));
  }

  updateSchema(): Observable<unknown[]> {
    return this.use((sql) => sql.updateSchema());
  }

  dbExists(name: string): boolean {
    return platform.databases.exists(name);
  }

  /** The database is gone at once; its space is freed a little later. */
  dbDelete(name: string): void {
    platform.databases
      .remove(name)
      .catch((error) => console.error('The database could not be deleted', name, error));
  }

  /** Emits every document of the table. Fails when the read fails. */
  getAllDocuments(
    table: string,
    withRelations?: boolean,
    includeDeleted?: boolean,
  ): Observable<StoredDocument[]> {
    return this.use((sql) => sql.getAllDocuments(table, withRelations, includeDeleted));
  }

  /** Emits the documents that match. A read that fails is logged and gives none. */
  getFilterDocuments(
    table: string,
    filters: DocumentFilter[],
    sorts: DocumentSort[],
    context: object,
    withRelations?: boolean,
    limit?: number | null,
    includeDeleted?: boolean,
  ): Observable<StoredDocument[]> {
    return this.use((sql) =>
      sql.getFilterDocuments(table, filters, sorts, context, withRelations, limit, includeDeleted),
    );
  }

  /** Emits the documents that match. Fails when the read fails. */
  findDocuments(query: DocumentQuery): Observable<StoredDocument[]> {
    return this.use((sql) => sql.findDocuments(query));
  }

  /** Emits the one live document that matches, or null. Fails when there are several or the read fails. */
  getDocument(
    table: string,
    filters: DocumentFilter[],
    context: object,
    withRelations?: boolean,
  ): Observable<StoredDocument | null> {
    const query = { table, filters, context, withRelations, limit: 2, includeDeleted: false };
    return this.findDocuments(query).pipe(
      map(([document = null, ...others]) => {
        if (others.length > 0) {
          const message = `More than one document in table (database) "${table}"`;
          console.error(`${message}, for filters:`, filters);
          throw new Error(message);
        }
        return document;
      }),
    );
  }

  getDocumentWithId(
    table: string,
    id: string | number,
    withRelations?: boolean,
  ): Observable<StoredDocument | never[] | undefined> {
    return this.use((sql) => sql.getDocumentWithId(table, String(id), withRelations));
  }

  createDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    return this.start((sql) => sql.createDocument(table, document));
  }

  /** Stores a document that is completed by a later write. Without one it is gone at the next opening. */
  createUnfinishedDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    return this.use((sql) => sql.createUnfinishedDocument(table, document));
  }

  createDocuments(table: string, documents: DocumentRecord[]): Observable<WriteResult> {
    return this.use((sql) => sql.createDocuments(table, documents));
  }

  /** Replaces the whole content of the table, or leaves it as it was. */
  replaceDocuments(table: string, documents: DocumentRecord[]): Observable<WriteResult> {
    return this.use((sql) => sql.replaceDocuments(table, documents));
  }

  updateDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    return this.start((sql) => sql.updateDocument(table, document));
  }

  /** Writes only what differs between the two, onto the row as it is now. */
  changeDocument(
    table: string,
    before: DocumentRecord,
    document: DocumentRecord,
  ): Observable<WriteResult> {
    return this.start((sql) => sql.changeDocument(table, before, document));
  }

  /** Notes a file that is written before its document. It goes if that is never stored. */
  noteNewFile(table: string, fileName: string): Observable<unknown> {
    return this.use(({ newFiles }) => newFiles.note(table, fileName));
  }

  forgetNewFiles(fileNames: string[]): Observable<unknown> {
    return this.use(({ newFiles }) => newFiles.forget(fileNames));
  }

  clearAllDocuments(table: string): Observable<unknown> {
    return this.use((sql) => sql.clearAllDocuments(table));
  }

  /** Works when somebody waits for the answer. */
  private use<Result>(work: (sql: PureSQLService) => Observable<Result>): Observable<Result> {
    return defer(() => this.start(work));
  }

  /** Hands over what writes the SQL: at once when it is there, and in the order of the calls before that. */
  private start<Result>(work: (sql: PureSQLService) => Observable<Result>): Observable<Result> {
    const statements = getSqlStatements();
    return statements
      ? work(this.injector.get(statements.PureSQLService))
      : from(fetchSqlStatements()).pipe(
          switchMap(({ PureSQLService }) => work(this.injector.get(PureSQLService))),
        );
  }
}
