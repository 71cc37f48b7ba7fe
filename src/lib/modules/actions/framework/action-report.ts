import type { Action } from './action';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';

/** The outcome of one action. */
export class ActionReport {
  /** The piece that made the report, which conditions look up by its id or tag. */
  action: ConfigPiece & Partial<Pick<Action, 'tag'>>;
  /** "success" or "error"; anything else counts as neither. */
  result: string;
  /** A finer outcome, which some kinds give. */
  resultComplement: string;
  errorMessages: string | string[];

  constructor(
    report: Pick<ActionReport, 'action'> &
      Partial<Pick<ActionReport, 'result' | 'resultComplement' | 'errorMessages'>>,
  ) {
    this.action = report.action;
    this.result = report.result || '';
    this.resultComplement = report.resultComplement || '';
    this.errorMessages = report.errorMessages || '';
  }
}
