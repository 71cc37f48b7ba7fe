import type { ActionReport, ReportedPiece } from './action-report';

/** The record of one run of actions. */
export class ActionsReport {
  /** The actions that take part, in list order. */
  planned: ReportedPiece[] = [];
  /** The reports of all queue groups, in the order in which they came. */
  executed: ActionReport[] = [];
  success: ActionReport[] = [];
  error: ActionReport[] = [];
  /** The action that started last. */
  inProgressAction?: ReportedPiece;

  add(report: ActionReport): void {
    this.executed.push(report);
    if (report.result === 'success') {
      this.success.push(report);
    } else if (report.result === 'error') {
      this.error.push(report);
    }
  }

  getExecutedResultWithActionId(id: string | null): ActionReport | undefined {
    return this.executed.find(({ action }) => action.id === id);
  }

  getExecutedResultWithActionTag(tag: string | null): ActionReport[] {
    return this.executed.filter(({ action }) => action.tag === tag);
  }

  /** The ids of the actions, since pieces are too large to print. */
  toJSON(): object {
    const idsOf = (reports: ActionReport[]) => reports.map(({ action }) => action.id);
    return {
      inProgressAction: this.inProgressAction?.id ?? null,
      planned: this.planned.map(({ id }) => id),
      executed: idsOf(this.executed),
      success: idsOf(this.success),
      error: idsOf(this.error),
    };
  }
}
