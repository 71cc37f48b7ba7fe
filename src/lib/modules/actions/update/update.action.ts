/*
 * Reloads the selected document, puts a time stamp and at most one configured field over the fresh
 * copy and stores that through `updateStoreService`. The selected object changes after a
 * successful write, so a failed one leaves it as it was. A success also sends a `ReloadList`
 * event, and the write result ends up in the emitted `ActionReport`.
 */
import { concatMap, defer, map, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import type { DocumentRecord, StoredDocument, WriteResult } from '#lib/documents/document-types';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { rememberDocument } from '#lib/storage/store/known-document';
import { reloadDocument } from '#lib/storage/store/reload-document';

/** Writes a fixed text into a field of the document that the user selected. */
@DefinitionExtends('Action')
export class Update extends Action {
  @InheritableProperty()
  field!: string | null;

  @InheritableProperty()
  to!: string | null;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    // Deferred, so the checks and the time stamp belong to the subscription, and the throw below
    // arrives as an error of the observable.
    return defer(() => {
      const document = context.selectedDocument as StoredDocument | undefined;
      if (!document) {
        throw new Error('Update needs a selected document');
      }
      // Whole seconds, rounded: 1700000000600 ms gives 1700000001. The stamp is written even when
      // no `field` is set.
      const changes: DocumentRecord = { xxx_last_update: Math.round(Date.now() / 1000) };
      if (this.field) {
        changes[this.field] = this.to;
      }
      return this.store(document, changes);
    }).pipe(
      map(({ result, message }) => {
        if (result === 'success') {
          const event = { type: 'ReloadList', data: {} } as const;
          this.getService('transferService').sendDynamicEvent(event);
        }
        return new ActionReport({ action: this, result, errorMessages: message });
      }),
    );
  }

  override get className(): string {
    return 'Update';
  }

  /** The selected document then is as it is stored. */
  private store(document: StoredDocument, changes: DocumentRecord): Observable<WriteResult> {
    return reloadDocument(document).pipe(
      concatMap((reloaded) => {
        // A vanished document becomes an error result instead of a throw, so `execute` still emits
        // a report.
        if (!reloaded) {
          const { xxx_id, xxx_table } = document;
          const message = `The document ${xxx_id} of ${xxx_table} is not there any more`;
          return of<WriteResult>({ result: 'error', message });
        }
        const updateStoreService = this.getService('updateStoreService');
        // The later spread wins: a stored `{ a: 1, b: 2 }` with the change `{ b: 3 }` gives `{ a:
        // 1, b: 3 }`.
        const changed = { ...reloaded.document, ...changes };
        return updateStoreService.changeDocument(reloaded.row, changed).pipe(
          tap((report) => {
            if (report.result === 'success') {
              // Fills the same object in place, so whoever holds the selected document sees the
              // stored values.
              Object.assign(document, report.document);
              rememberDocument(document);
            }
          }),
        );
      }),
    );
  }
}
