import { Injectable, inject } from '@angular/core';
import { concatMap, defer, map, of, tap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  FlowReadVariable,
  FlowWriteVariable,
  PageGroup,
} from '#lib/documents/config-document';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { currentValue } from '#lib/shared/utils/current-value';
import { AccessStoreService } from '#lib/storage/store/access-store.service';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    transitionManagerService: TransitionManagerService;
  }
}

/** The form of the page that is left, not what a page was opened with. */
const FORM_DATA = /(?<![.\w])formData\b/;

/** A page group with the name of its flow. */
export interface RelatedPageGroup {
  flowName: string;
  group: PageGroup;
}

/** Applies the project's page flows, which carry values from page to page. */
@Injectable({ providedIn: 'root' })
export class TransitionManagerService {
  private readonly accessStoreService = inject(AccessStoreService);
  private readonly evalService = inject(EvalService);
  private readonly transferService = inject(TransferService);

  /**
   * Emits true when the flows of the page change are applied; the caller then navigates.
   * The context's `currentRoute` is the page being left. The action reference is empty on the way back.
   */
  executePageChange(context: Context, actionRef: string | null, route: string): Observable<true> {
    return this.applyFlows(withRoute(context), actionRef, route, (opened) =>
      this.manageNextPageUseFlows(opened),
    );
  }

  /**
   * The same for a page change that the browser makes by itself. The next page has the data that it had, and
   * reads nothing. Emits when the flows are applied, for which nobody waits.
   */
  leavePage(context: Context, route: string | undefined): Observable<unknown> {
    return this.applyFlows(context, null, route, of);
  }

  /** Whether the flows take along what was typed in the form, so that its page can show it again. */
  keepsForm(context: Context, actionRef: string | null): boolean {
    const { currentRoute, formData } = withRoute(context);
    return (
      !!formData &&
      getWriteGroups(this.getRelatedPageGroups(currentRoute), actionRef).some(({ group }) =>
        group.writeVariables?.some(({ value }) => FORM_DATA.test(String(value))),
      )
    );
  }

  getRelatedPageGroups(route: string | undefined): RelatedPageGroup[] {
    return StaticConfig.globalConfigDecoded.transitionManager.flows.flatMap((flow) =>
      flow.pageGroups
        .filter(({ routes }) => [routes].flat().some((listed) => listed === route))
        .map((group) => ({ flowName: flow.name, group })),
    );
  }

  /** Empties flows at once, then fills flows from the context of the page that is left. */
  managePreviousPageFlows(
    groups: RelatedPageGroup[],
    context: Context,
    actionRef: string | null,
  ): Observable<unknown> {
    this.deleteVariables(groups, 'exit');
    return inSequence(
      getWriteGroups(groups, actionRef).map(
        (related) => () => this.writeVariables(related, context),
      ),
    );
  }

  /** Hands flow variables to the page that opens: all of them or, when one can't be read, none. */
  manageNextPageUseFlows(groups: RelatedPageGroup[]): Observable<unknown> {
    const readGroups = groups
      .filter(({ group }) => group.type === 'read')
      .sort((a, b) => priorityOf(b) - priorityOf(a));
    const equalIndex = readGroups.findIndex(
      (related, index) => index > 0 && priorityOf(related) === priorityOf(readGroups[index - 1]),
    );
    if (equalIndex > 0) {
      const message = 'Two elements cannot have the same usePriority';
      console.error(message, readGroups.slice(equalIndex - 1, equalIndex + 1));
      return throwError(() => new Error(message));
    }

    const flowData = this.transferService.getFlowData();
    const appliedGroups: RelatedPageGroup[] = [];
    for (const related of readGroups) {
      const isPassedOver = related.group.useType === 'onlyFirst' && appliedGroups.length > 0;
      if (!isPassedOver && flowData[related.flowName]) {
        appliedGroups.push(related);
      }
    }
    const entries: [string, unknown][] = [];
    return inSequence(
      appliedGroups.flatMap(({ flowName, group }) =>
        (group.readVariables ?? []).map(
          (variable) => () => this.readVariable(variable, flowName, entries),
        ),
      ),
    ).pipe(
      tap(() => {
        const values = entries.splice(0);
        // On the way back the page has data from before, maybe of another document.
        for (const [key, value] of values) {
          if (value !== null) {
            this.transferService.removeInCompositeKey(`entryData.${key}`);
          }
        }
        for (const [key, value] of values) {
          this.transferService.addDataInCompositeKey(`entryData.${key}`, value);
        }
      }),
    );
  }

  manageNexPageDeleteFlows(groups: RelatedPageGroup[]): void {
    this.deleteVariables(groups, 'delete');
  }

  /** Emits the value that a write variable gives to its flow. */
  getValue(variable: FlowWriteVariable, context: Context): Observable<unknown> {
    switch (variable.type) {
      case 'constantValue':
        return of(variable.value);
      case 'contextElement':
        return of(context[variable.value as keyof Context]);
      case 'evalElement':
        return this.evaluate(variable.value as string, context);
      case 'databaseElement':
        return this.findDocument(variable, context);
      case 'currentRoute':
        return of(context.currentRoute);
      default:
        throw new Error(`Unknown write type: ${variable.type as string}`);
    }
  }

  /** Emits a flow variable, or a part of it when the name is dotted. Answers null when it is not set. */
  getStoredVariable(flowName: string, name: string): Observable<unknown> | null {
    const [variableName, ...path] = name.split('.');
    const variable = this.transferService.readFlowData(flowName, variableName);
    if (path.length > 0) {
      return this.evaluate(`variable.${path.join('.')}`, { variable });
    }
    return variable ? of(variable) : null;
  }

  private applyFlows(
    context: Context,
    actionRef: string | null,
    route: string | undefined,
    read: (opened: RelatedPageGroup[]) => Observable<unknown>,
  ): Observable<true> {
    return defer(() => {
      const left = this.getRelatedPageGroups(context.currentRoute);
      const opened = this.getRelatedPageGroups(route);
      return this.managePreviousPageFlows(left, context, actionRef).pipe(
        concatMap(() => read(opened)),
        tap(() => this.manageNexPageDeleteFlows(opened)),
        map(() => true as const),
      );
    });
  }

  private writeVariables(
    { flowName, group }: RelatedPageGroup,
    context: Context,
  ): Observable<unknown> {
    const values: Record<string, unknown> = {};
    return inSequence(
      (group.writeVariables ?? []).map(
        (variable) => () =>
          this.getValue(variable, context).pipe(
            tap((value) => {
              TypedSecrets.follow(String(variable.value), value, variable.key);
              values[variable.key] = value;
            }),
          ),
      ),
    ).pipe(tap(() => this.transferService.addFlowData(flowName, values, false)));
  }

  private readVariable(
    variable: FlowReadVariable,
    flowName: string,
    entries: [string, unknown][],
  ): Observable<unknown> {
    // The designer adds a variable before it has a key or names a value.
    const values = variable.key ? this.getReadValue(variable, flowName) : null;
    return (
      values?.pipe(
        tap((value) => {
          TypedSecrets.follow(String(variable.value), value, variable.key.split('.').pop() ?? '');
          if (value !== undefined) {
            entries.push([variable.key, value]);
          }
        }),
      ) ?? of(null)
    );
  }

  /** Answers null when there is nothing to hand to the page. */
  private getReadValue(variable: FlowReadVariable, flowName: string): Observable<unknown> | null {
    switch (variable.type) {
      case 'storedVariable':
        return this.getStoredVariable(flowName, (variable.value as string | undefined) ?? '');
      case 'constantValue':
        console.log('set value from constantValue:', variable.value);
        return of(variable.value);
      case 'loadDbDocFromLobalId':
        console.log('loadDbDocFromLobalId', variable);
        return (
          this.getStoredVariable(flowName, variable.id ?? '')?.pipe(
            tap((id) => console.log('id from loadDbDocFromLobalId', id)),
            concatMap((id) => this.getDocument(variable.table ?? '', id, false)),
            tap((document) => console.log('doc from loadDbDocFromLobalId', document)),
          ) ?? null
        );
      default:
        return null;
    }
  }

  private findDocument(
    { databaseElement }: FlowWriteVariable,
    context: Context,
  ): Observable<unknown> {
    const evaluate = (expression: string | undefined): Observable<unknown> => {
      if (!expression) {
        console.error('databaseElement.dataBase as to be defined');
      }
      return this.evaluate(expression ?? '', context);
    };
    return evaluate(databaseElement?.evalDatabase).pipe(
      concatMap((table) =>
        evaluate(databaseElement?.evalId).pipe(
          // A menu or the way back has no document that could name its table.
          concatMap((id) =>
            table === undefined ? of(null) : this.getDocument(table as string, id, true),
          ),
        ),
      ),
    );
  }

  /**
   * What an expression follows goes on changing, but the page changes once. One that fails gives nothing:
   * the next page may hand its value to a form, which would store what it says of the failure.
   */
  private evaluate(expression: string, bindings: object): Observable<unknown> {
    const values = this.evalService.evaluate(expression, bindings) ?? of(undefined);
    return values.pipe(currentValue());
  }

  private getDocument(table: string, id: unknown, withRelations: boolean): Observable<unknown> {
    const filter = StaticDecoder.createClass<Filter>('Filter', { key: 'xxx_id', value: id });
    return this.accessStoreService.getDocument(table, [filter], {}, withRelations);
  }

  private deleteVariables(groups: RelatedPageGroup[], type: PageGroup['type']): void {
    for (const { flowName, group } of groups) {
      if (group.type === type) {
        for (const variableName of [group.deleteVariables ?? []].flat()) {
          this.transferService.removeInFlowData(flowName, variableName);
        }
      }
    }
  }
}

/** What stands in a modal or a drawer knows no route. The page below is left all the same. */
function withRoute(context: Context): Context {
  return context.currentRoute === undefined
    ? { ...context, currentRoute: StaticConfig.currentState.value.currentRoute }
    : context;
}

/** Takes the steps one after another. */
function inSequence(steps: (() => Observable<unknown>)[]): Observable<unknown> {
  return steps.reduce<Observable<unknown>>(
    (previousSteps, step) => previousSteps.pipe(concatMap(step)),
    of(null),
  );
}

function getWriteGroups(groups: RelatedPageGroup[], actionRef: string | null): RelatedPageGroup[] {
  return groups.filter(
    ({ group: { type, actionRefCondition } }) =>
      type === 'write' && (!actionRefCondition || actionRefCondition === actionRef),
  );
}

export function priorityOf({ group }: RelatedPageGroup): number {
  return Number(group.usePriority ?? Number.MIN_SAFE_INTEGER);
}
