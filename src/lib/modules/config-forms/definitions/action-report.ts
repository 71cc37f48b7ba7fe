import type { ConfigPiece } from './config-piece';

/** A piece that took part in a run; conditions look it up by its id or tag. */
export type ReportedPiece = ConfigPiece & { tag?: string | null };

/** The outcome of one action. */
export class ActionReport {
  /** The piece that made the report. */
  action: ReportedPiece;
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
