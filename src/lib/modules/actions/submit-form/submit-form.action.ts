import { catchError, concatMap, defaultIfEmpty, defer, map, of, take, tap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ManageData } from '#lib/actions/helpers/manage-data/manage-data.definition';
import type { StorageField } from '#lib/actions/helpers/storage-field/storage-field.definition';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context, FormData } from '#lib/config-forms/definitions/context';
import type { StoredDocument } from '#lib/documents/document-types';
import { Config } from '#lib/shared/config';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { FailedWrite } from './failed-write';
import { FormSaves } from './form-saves';
import { SUBMISSION } from './submission-on-demand';

/** Saves what the user typed into a form: as a document, or as values of the key-value store. */
@DefinitionExtends('Action')
export class SubmitForm extends Action {
  @InheritableProperty(null)
  type!: 'storeDB' | 'storeLocal' | null;

  /** An expression that names the table instead of `database`. */
  @InheritableProperty(null)
  evalDatabase!: string | null;

  @InheritableProperty(null)
  database!: string | null;

  /** Configurations carry it; nothing depends on it. */
  @InheritableProperty(null)
  updateOtherDatabaseDocuments!: { field: string; database: string }[] | null;

  /** What to compute into a document before it is stored. */
  @ConfigPieceProperty('multi', [])
  addDataToForm!: ManageData[];

  /** The values for the key-value store; all when there are none. */
  @ConfigPieceProperty('multi', [])
  fields!: StorageField[];

  /** The rows of new documents that are not complete yet, by the document that their form began with. */
  readonly unfinishedRows = new WeakMap<object, StoredDocument>();

  /** Reports an error when the values could not be stored. Everything else that goes wrong ends the run. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return defer(() => {
      if (!this.type) {
        throw new Error('You should define a type for SubmitForm action');
      }
      const { formData } = context;
      if (!formData) {
        const message = 'No formData, maybe you use a Button instead of a SubmitButton';
        console.warn(message);
        throw new Error(message);
      }
      // A form that saves by itself does so while the user is typing.
      if (context.OriginElement !== 'Form') {
        hideKeyboard();
      }
      const saves = FormSaves.find(formData) ?? new FormSaves();
      return saves.inOrder(
        defer(() => this.store(formData, context)).pipe(
          map((document) => {
            this.getService('transferService').sendDynamicEvent({
              type: 'SubmitForm',
              data: { formId: formData.formId, formData, document },
            });
            return this.getSuccessReport();
          }),
        ),
      );
    }).pipe(
      catchError((error: unknown) => {
        if (error instanceof FailedWrite) {
          const { message } = error;
          return of(new ActionReport({ action: this, result: 'error', errorMessages: message }));
        }
        throw error;
      }),
    );
  }

  override get className(): string {
    return 'SubmitForm';
  }

  private store(formData: FormData, context: Context): Observable<StoredDocument | null> {
    switch (this.type) {
      case 'storeDB':
        return this.executeStoreDB(formData, context);
      case 'storeLocal':
        return this.executeStoreLocal(formData);
      default:
        throw new Error(`SubmitForm cannot have the type "${this.type as unknown as string}"`);
    }
  }

  private executeStoreDB(formData: FormData, context: Context): Observable<StoredDocument> {
    return this.getTable(context).pipe(
      concatMap((table) =>
        SUBMISSION.get().pipe(
          concatMap((DocumentSubmission) =>
            new DocumentSubmission(this, context, formData, table).save(),
          ),
        ),
      ),
      tap((document) => (context.submitedDocument = document)),
    );
  }

  private getTable(context: Context): Observable<string> {
    if (!this.evalDatabase) {
      return of(this.database ?? '');
    }
    const failure = `No table, since "${this.evalDatabase}" cannot be evaluated`;
    const tables = this.getService('evalService').evaluate<string>(this.evalDatabase, context);
    return (tables ?? throwError(() => failure)).pipe(
      take(1),
      defaultIfEmpty(''),
      catchError(() => throwError(() => new FailedWrite(failure))),
    );
  }

  private executeStoreLocal({ inProgressFormValue }: FormData): Observable<null> {
    return this.keepCaptures(inProgressFormValue).pipe(
      map((values) => {
        try {
          this.writeIntoStore(values);
        } catch (error) {
          // The device has no room left.
          throw new FailedWrite(error instanceof Error ? error.message : String(error));
        }
        return null;
      }),
    );
  }

  /** A picture that was just taken goes with the application, while these values may outlive it. */
  private keepCaptures(values: Record<string, unknown>): Observable<Record<string, unknown>> {
    const outliving = withoutDismissed(this.fields)
      .filter(({ crypted, saveInStorage }) => crypted || saveInStorage)
      .map(({ fieldInForm }) => fieldInForm ?? '')
      .filter((key) => Array.isArray(values[key]));
    return outliving.length === 0
      ? of(values)
      : SUBMISSION.get().pipe(
          concatMap((DocumentSubmission) => DocumentSubmission.keepCaptures(values, outliving)),
        );
  }

  private writeIntoStore(values: Record<string, unknown>): void {
    const updateStoreService = this.getService('updateStoreService');
    if (this.fields.length === 0) {
      updateStoreService.addData(values);
    }
    for (const { fiedlInStore, fieldInForm, crypted, saveInStorage } of withoutDismissed(
      this.fields,
    )) {
      const value = { [fiedlInStore ?? '']: values[fieldInForm ?? ''] };
      TypedSecrets.follow(fieldInForm ?? '', value, '');
      if (crypted) {
        updateStoreService.addCryptedData(value, saveInStorage);
      } else {
        updateStoreService.addData(value, saveInStorage);
      }
    }
  }
}

/** The text field in hand gives the soft keyboard back with the focus. */
function hideKeyboard(): void {
  if (Config.IS_MOBILE_NATIVE) {
    (document.activeElement as HTMLElement | null)?.blur();
  }
}
