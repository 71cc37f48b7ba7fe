/*
 * Holds the base of all actions and decides from their conditions whether one may run.
 * `hasToBeExecuted` turns each condition that is not dismissed into a stream of one boolean and
 * joins them with a logical and. Conditions of type "eval" go to the expression service; the
 * others read the reports of the run so far, or the form data of the context, while the method is
 * being called. An action that a condition names must therefore have reported before that call.
 */
import { defaultIfEmpty, forkJoin, map, of, take } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ExecutionCondition } from '#lib/actions/helpers/execution-condition/execution-condition.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { ActionReport } from './action-report';
import type { ActionsReport } from './actions-report';
import { ConfigPiece } from './config-piece';
import type { Context } from './context';

/** Does one thing when a list of actions runs. */
@DefinitionExtends('ConfigPiece')
export class Action extends ConfigPiece {
  /** A label that several actions may share, for conditions on their results. */
  @InheritableProperty(null)
  tag!: string | null;

  @InheritableProperty(null)
  name!: string | null;

  @InheritableProperty(true)
  activation!: boolean;

  /** An expression that decides instead of `activation`. */
  @InheritableProperty(null)
  evalActivation!: string | null;

  /** The actions of a group run one after another, the groups side by side. */
  @InheritableProperty('default')
  queueGroup!: string;

  @InheritableProperty(0)
  queueOrder!: number;

  @ConfigPieceProperty('multi', [])
  executionConditions!: ExecutionCondition[];

  constructor(decodedObject: DecodedObject = {}) {
    super();
    // An action made without decoded values gets an empty list, which counts as no condition at
    // all.
    this.executionConditions = (decodedObject as Partial<Action>).executionConditions ?? [];
  }

  /** Emits the report of the action, then ends. A stream that fails ends the whole run. */
  execute(_actionsReport: ActionsReport, _context: Context): Observable<ActionReport> {
    // Thrown at the call itself, not sent through a stream, so `catchError` on the result would
    // not see it.
    throw new Error('execute has to be defined in child class');
  }

  /** Emits whether all execution conditions hold now. */
  hasToBeExecuted(actionsReport: ActionsReport, context: Context): Observable<boolean> {
    const conditions = withoutDismissed(this.executionConditions);
    // Needed because `forkJoin` of an empty list completes without emitting, and the caller would
    // get no answer.
    if (conditions.length === 0) {
      return of(true);
    }
    // Every condition is evaluated, even after one has failed, and the answer comes once all their
    // streams have completed.
    return forkJoin(
      conditions.map((condition) => this.isExecutionConditionOk(condition, actionsReport, context)),
    ).pipe(map((answers) => answers.every(Boolean)));
  }

  /** Emits whether the condition holds now. A condition on an action that has not run does not hold. */
  isExecutionConditionOk(
    condition: ExecutionCondition,
    actionsReport: ActionsReport,
    context: Context,
  ): Observable<boolean> {
    // `forkJoin` needs each stream to emit and to end. `take(1)` ends an expression that stays
    // open, and `defaultIfEmpty` answers false for one that ends without a value. The result
    // counts by its truthiness: 0 and "" fail, the text "false" holds.
    return condition.type === 'eval'
      ? this.getService('evalService')
          .getValue(condition.evalCondition ?? '')
          .pipe(take(1), map(Boolean), defaultIfEmpty(false))
      : of(testResults(condition, actionsReport, context));
  }

  override get className(): string {
    return 'Action';
  }

  protected getSuccessReport(): ActionReport {
    return new ActionReport({ action: this, result: 'success' });
  }
}

function testResults(
  condition: ExecutionCondition,
  actionsReport: ActionsReport,
  context: Context,
): boolean {
  const hasResult = ({ result }: ActionReport) => result === condition.result;
  // With the reports "success" and "error" under one tag and "success" as the wanted result, "at
  // least one" holds, while "all" and "no" fail.
  switch (condition.type) {
    case 'atLeastOnResultWithTagHasResult':
      return testTag(condition, actionsReport, (reports) => reports.some(hasResult));
    case 'allResultsWithTagHaveResult':
      return testTag(condition, actionsReport, (reports) => reports.every(hasResult));
    case 'noResultWithTagHasResult':
      return testTag(condition, actionsReport, (reports) => !reports.some(hasResult));
    case 'resultWithIdHasResult':
      return testId(condition, actionsReport, hasResult);
    case 'resultWithIdDoesntHaveResult':
      return testId(condition, actionsReport, (report) => !hasResult(report));
    case 'resultWithIdHasResultAndComplement':
      return testId(
        condition,
        actionsReport,
        (report) => hasResult(report) && report.resultComplement === condition.resultComplement,
      );
    case 'formValid':
      return isFormInvalid(condition, context) === false;
    case 'formNotValid':
      return isFormInvalid(condition, context) === true;
    // Reached while `hasToBeExecuted` is still collecting its conditions, so an unknown type
    // throws there and no stream is returned.
    default:
      throw new Error(`executionConditions type "${condition.type as string}" is not valid`);
  }
}

function testTag(
  { actionTag }: ExecutionCondition,
  actionsReport: ActionsReport,
  test: (reports: ActionReport[]) => boolean,
): boolean {
  const reports = actionsReport.getExecutedResultWithActionTag(actionTag);
  // `every` on an empty list is true, so without this check "all" and "no" would hold for a tag
  // that has not run.
  if (reports.length === 0) {
    console.warn(`no executed action with tag ${actionTag} -> condition failed`);
    return false;
  }
  return test(reports);
}

function testId(
  { actionId }: ExecutionCondition,
  actionsReport: ActionsReport,
  test: (report: ActionReport) => boolean,
): boolean {
  const report = actionsReport.getExecutedResultWithActionId(actionId);
  // Fails the negated condition as well: an action that has not run does not count as lacking the
  // result.
  if (!report) {
    console.warn(
      `no action with id "${actionId}" found in executed action in report -> condition failed`,
    );
    return false;
  }
  return test(report);
}

/** Absent while nobody has checked the form, which is neither valid nor invalid then. */
function isFormInvalid({ type }: ExecutionCondition, { formData }: Context): boolean | undefined {
  if (!formData) {
    throw new Error(`could not check "${type}" condition if no form submitted`);
  }
  return formData.formInvalid;
}
