import { Injectable, inject } from '@angular/core';
import {
  Subject,
  concatMap,
  defaultIfEmpty,
  defer,
  finalize,
  forkJoin,
  from,
  ignoreElements,
  map,
  mergeMap,
  of,
  take,
  tap,
  throwIfEmpty,
} from 'rxjs';
import type { Observable } from 'rxjs';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { Newcomer } from '#lib/config-management/model/state/newcomer';
import { Workplace } from '#lib/config-management/model/state/workplace';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { getKnownDocument, rememberDocument } from '#lib/storage/store/known-document';
import { isOutOfPlace, noteVisit } from './visit';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    actionService: ActionService;
  }
}

/** A run that begins. */
export interface Run {
  readonly report: ActionsReport;
  readonly context: Context;
  /** Ends with the run, whatever becomes of it. */
  readonly end: Observable<never>;
}

/** Runs lists of actions. */
@Injectable({ providedIn: 'root' })
export class ActionService {
  readonly runs = new Subject<Run>();
  private readonly evalService = inject(EvalService);

  /**
   * Runs the active actions, and emits the report when every queue group has finished.
   * The first failure stops all groups, and no report follows.
   */
  executeActions(
    actions: Action[],
    context: Context = { currentRoute: '_unknow', OriginElement: '_unknow' },
  ): Observable<ActionsReport> {
    return defer(() => {
      const report = new ActionsReport();
      const end = new Subject<never>();
      noteVisit(context);
      const { selectedDocument } = context;
      if (selectedDocument && !getKnownDocument(selectedDocument)) {
        rememberDocument(selectedDocument);
      }
      const activeActions = defer(() => this.getActiveActions(actions, context));
      return Workplace.of(context)
        .follow(activeActions)
        .pipe(
          tap((activeActions) => {
            report.planned = activeActions;
            this.runs.next({ report, context, end });
          }),
          concatMap((activeActions) => from(groupByQueue(activeActions))),
          mergeMap((group) => this.executeGroup(group, report, context)),
          ignoreElements(),
          defaultIfEmpty(report),
          finalize(() => {
            Newcomer.settle(Workplace.of(context));
            end.complete();
          }),
        );
    });
  }

  private getActiveActions(actions: Action[], context: Context): Observable<Action[]> {
    const activations = actions.map((action) => this.isActive(action, context));
    return forkJoin(activations).pipe(
      defaultIfEmpty([]),
      map((areActive) => actions.filter((_, index) => areActive[index])),
    );
  }

  private isActive(action: Action, context: Context): Observable<boolean> {
    if (action.isDismissed || !action.evalActivation) {
      return of(!action.isDismissed && action.activation === true);
    }
    return this.evalService
      .getValue(action.evalActivation, context)
      .pipe(take(1), map(Boolean), defaultIfEmpty(false));
  }

  /** Runs the actions one after another. A group in which all ran and none reported fails. */
  private executeGroup(
    group: Action[],
    report: ActionsReport,
    context: Context,
  ): Observable<unknown> {
    const workplace = Workplace.of(context);
    return from(group).pipe(
      concatMap((action) =>
        workplace
          .follow(defer(() => action.hasToBeExecuted(report, context)))
          .pipe(
            concatMap((hasToBeExecuted) =>
              hasToBeExecuted
                ? workplace.follow(defer(() => this.execute(action, report, context)))
                : of(null),
            ),
          ),
      ),
      throwIfEmpty(),
    );
  }

  private execute(action: Action, report: ActionsReport, context: Context): Observable<unknown> {
    report.inProgressAction = action;
    const reports = isOutOfPlace(action, context)
      ? of(new ActionReport({ action, result: 'success' }))
      : action.execute(report, context);
    return reports.pipe(
      tap({
        next: (actionReport) => report.add(actionReport),
        error: (error: Partial<Error> | null) => {
          const { message = String(error), stack } = error ?? {};
          const { id, className } = action;
          console.warn('Error during execution action', id, className, message, stack);
        },
      }),
    );
  }
}

/** Splits the actions into their queue groups, each in queue order. */
function groupByQueue(actions: Action[]): Action[][] {
  const groups = new Map<string, Action[]>();
  for (const action of actions) {
    const group = groups.get(action.queueGroup);
    if (group) {
      group.push(action);
    } else {
      groups.set(action.queueGroup, [action]);
    }
  }
  // The designer stores what was typed, so an order may be a text.
  const orderOf = ({ queueOrder }: Action) => Number(queueOrder) || 0;
  return [...groups.values()].map((group) => group.sort((a, b) => orderOf(a) - orderOf(b)));
}
