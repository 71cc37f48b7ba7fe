import { inject, Injectable } from '@angular/core';
import { AsyncSubject, Subject, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord, StoredDocument, WriteResult } from '#lib/documents/document-types';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { platform } from '#platform';
import { Store } from './store';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    updateStoreService: UpdateStoreService;
  }
}

/** A document as it was stored by an action or an expression. */
export interface StoredChange {
  document: StoredDocument;
  isNew: boolean;
}

/** Writes the values, secrets and documents of the loaded project. Expressions call it by these names. */
@Injectable({ providedIn: 'root' })
export class UpdateStoreService {
  readonly storedChanges = new Subject<StoredChange>();

  private readonly store = inject(Store);
  private readonly database = inject(DatabaseSQLService);

  setData(key: string, value: unknown, persist = false): void {
    TypedSecrets.follow(TypedSecrets.runningExpression, value, key);
    this.store.setData(this.keyWithProject(key), value, persist);
  }

  /** Writes a value that belongs to no project. */
  setConfigData(key: string, value: unknown, persist = false): void {
    this.store.setData(key, value, persist);
  }

  /** The phone always keeps secrets, the browser forgets them with the page; `persist` changes nothing. */
  setCryptedData(key: string, value: unknown, _persist = false): void {
    const secretKey = this.keyWithProject(key);
    if (value === undefined || value === null) {
      platform.secureStore.remove(secretKey);
    } else {
      const text = typeof value === 'string' ? value : JSON.stringify(value);
      platform.secureStore.set(secretKey, text);
    }
  }

  addData(values: Record<string, unknown>, persist = false): void {
    for (const [key, value] of Object.entries(values)) {
      this.setData(key, value, persist);
    }
  }

  addCryptedData(values: Record<string, unknown>, persist = false): void {
    for (const [key, value] of Object.entries(values)) {
      this.setCryptedData(key, value, persist);
    }
  }

  removeCryptedData(key: string): void {
    platform.secureStore.remove(this.keyWithProject(key));
  }

  /** Removes the secrets of every project. */
  removeAlCryptedData(): void {
    platform.secureStore.keys().forEach((key) => platform.secureStore.remove(key));
  }

  removeData(key: string, persist = false): void {
    this.store.removeData(this.keyWithProject(key), persist);
  }

  /** Emits once the document is durable. A failure is told by `result` "error" and a message. */
  createDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    return this.write(this.database.createDocument(table, document), true);
  }

  /**
   * Stores a document that the next write to it completes, such as one with a number that counts the
   * documents. It is there for all to see; without that write it is gone when the database opens next.
   */
  createUnfinishedDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    return this.database.createUnfinishedDocument(table, document);
  }

  createDocuments(table: string, documents: DocumentRecord[]): Observable<WriteResult> {
    return this.database.createDocuments(table, documents);
  }

  /** Replaces the whole content of the table, or leaves it as it was when that fails. */
  updateDocuments(table: string, documents: DocumentRecord[]): Observable<WriteResult> {
    return this.database.replaceDocuments(table, documents);
  }

  /** Rewrites the whole row: what others stored since the document was read is lost. */
  updateDocument(document: StoredDocument): Observable<WriteResult> {
    return this.write(this.database.updateDocument(document.xxx_table, document), false);
  }

  /**
   * Writes the columns in which a document differs from how it was, onto the row as it is now. What
   * others stored in its other columns meanwhile stays:
   *
   *     const before = structuredClone(document); // as it was read
   *     document.remark = 'late';
   *     updateStoreService.changeDocument(before, document)
   *
   * Emits the document as it is stored then, with the changes of all. A failure is told by `result`.
   */
  changeDocument(before: DocumentRecord, document: StoredDocument): Observable<WriteResult> {
    return this.write(this.database.changeDocument(document.xxx_table, before, document), false);
  }

  keyWithProject(key: string): string {
    const { configCode } = StaticConfig;
    return configCode ? `${configCode}_${key}` : key;
  }

  /**
   * Runs the write now and once. An expression may not wait for the answer, such as one that writes each
   * document of a list, and may also take it twice.
   */
  private write(results: Observable<WriteResult>, isNew: boolean): Observable<WriteResult> {
    const answer = new AsyncSubject<WriteResult>();
    results
      .pipe(
        tap(({ document }) => {
          if (document && !Array.isArray(document)) {
            this.storedChanges.next({ document, isNew });
          }
        }),
      )
      .subscribe(answer);
    return answer;
  }
}
