import { catchError, delay, map, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import { readStoreOnce } from '#lib/actions/framework/read-store-once';
import { hasUserLeft } from '#lib/actions/framework/visit';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { TIMERS } from '#lib/shared/timers';

/** Sends the value of an expression to the page: to all that it shows, to a form field or to lists. */
@DefinitionExtends('Action')
export class GenerateDynamicData extends Action {
  @InheritableProperty('UpdateElementsDisplay')
  dataType!: 'UpdateElementsDisplay' | 'ForceFormFieldValue' | 'ReloadList';

  /** The form that has the field. */
  @InheritableProperty('')
  formId!: string;

  @InheritableProperty('')
  fieldKey!: string;

  @InheritableProperty('')
  evalValue!: string;

  /** The list to load again; every list when it is empty. */
  @InheritableProperty('')
  listId!: string;

  /** The field to compare with the value, a `LIKE` pattern such as "%roof%". */
  @InheritableProperty('')
  listFilterField!: string;

  /** Emits a report for each value of the expression. One that fails sends nothing. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const transferService = this.getService('transferService');
    const values = readStoreOnce(context, (scope) =>
      this.getService('evalService').evaluate(this.evalValue, scope),
    );
    const failure = () => new Error(`"${this.evalValue}" cannot be evaluated`);
    return (values ?? throwError(failure)).pipe(
      delay(TIMERS.beforeDynamicData),
      map((value) => {
        const isSearch = this.dataType === 'ReloadList' && !!this.listFilterField;
        // What was searched on one page would empty the lists of the next.
        if (!isSearch || !hasUserLeft(context)) {
          transferService.sendDynamicEvent(this.getEvent(value, context));
        }
        return this.getSuccessReport();
      }),
      catchError((error: unknown) =>
        of(new ActionReport({ action: this, result: 'error', errorMessages: String(error) })),
      ),
    );
  }

  override get className(): string {
    return 'GenerateDynamicData';
  }

  getReloadListEvent(value: unknown): DynamicEvent {
    const data: { listId?: string; filters?: Filter[] } = {};
    if (this.listId) {
      data.listId = this.listId;
    }
    if (value && this.listFilterField) {
      const filter = { key: this.listFilterField, value, valueAsLike: true };
      data.filters = [StaticDecoder.createClass<Filter>('Filter', filter)];
    }
    return { type: 'ReloadList', data };
  }

  private getEvent(value: unknown, run: Context): DynamicEvent {
    const { dataType, formId, fieldKey } = this;
    switch (dataType) {
      case 'UpdateElementsDisplay':
        return { type: dataType };
      case 'ForceFormFieldValue':
        return { type: dataType, data: { formId, fieldKey, value, run } };
      case 'ReloadList':
        return this.getReloadListEvent(value);
      default:
        throw new Error(`GenerateDynamicData cannot send "${dataType as string}"`);
    }
  }
}
