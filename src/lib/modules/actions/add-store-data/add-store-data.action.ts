import { catchError, map, of, tap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import { readStoreOnce } from '#lib/actions/framework/read-store-once';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';

/** Stores a value under a key: a field of one document, or the value of an expression. */
@DefinitionExtends('Action')
export class AddStoreData extends Action {
  @InheritableProperty()
  key!: string | null;

  /** Whether the value outlives the application. A secret does on a phone, and never in a browser. */
  @InheritableProperty(true)
  saveInStorage!: boolean;

  /** The expression that gives the value, unless there is a table. */
  @InheritableProperty()
  evalValue!: string | null;

  @InheritableProperty()
  table!: string | null;

  @InheritableProperty()
  field!: string | null;

  /** Whether the value is a secret. */
  @InheritableProperty(false)
  crypted!: boolean;

  /** Find the document in the table. */
  @ConfigPieceProperty('multi', [])
  filters!: Filter[];

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    if (this.table) {
      return this.storeField(this.table, context);
    }
    if (!this.evalValue) {
      throw new Error('evalValue or table has to be defined');
    }
    return this.storeValues(this.evalValue, context);
  }

  override get className(): string {
    return 'AddStoreData';
  }

  private storeField(table: string, context: Context): Observable<ActionReport> {
    return this.getService('accessStoreService')
      .getDocument(table, this.filters, context, false)
      .pipe(
        map((document) => {
          const field = this.field ?? '';
          return document && Object.hasOwn(document, field)
            ? this.store(document[field])
            : this.getErrorReport(`No document of ${table} with a field "${field}"`);
        }),
        tap(() => this.updateDisplay()),
      );
  }

  /** Emits a report for each value. When the expression fails, its text of failure is not stored. */
  private storeValues(expression: string, context: Context): Observable<ActionReport> {
    const values = readStoreOnce(context, (scope) =>
      this.getService('evalService').evaluate(expression, scope),
    );
    return (values ?? throwError(() => new Error(`"${expression}" cannot be evaluated`))).pipe(
      map((value) => this.store(value)),
      tap(() => this.updateDisplay()),
      catchError((error) => of(this.getErrorReport(String(error)))),
    );
  }

  private store(value: unknown): ActionReport {
    const updateStoreService = this.getService('updateStoreService');
    const key = this.key ?? '';
    TypedSecrets.follow(this.evalValue ?? '', value, key);
    try {
      if (this.crypted) {
        updateStoreService.setCryptedData(key, value, this.saveInStorage);
      } else {
        updateStoreService.setData(key, value, this.saveInStorage);
      }
      return this.getSuccessReport();
    } catch (error) {
      // The device has no room left.
      return this.getErrorReport(String(error));
    }
  }

  private updateDisplay(): void {
    const transferService = this.getService('transferService');
    transferService.sendDynamicEvent({ type: 'UpdateElementsDisplay' });
  }

  private getErrorReport(errorMessages: string): ActionReport {
    return new ActionReport({ action: this, result: 'error', errorMessages });
  }
}
