import { inject, Injectable } from '@angular/core';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { TIMERS } from '#lib/shared/timers';
import { countFiles } from '#lib/synchronisation/plan/count-files';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { LiveReportService } from './live-report.service';
import { SyncError } from './sync-error';
import { createReport, createTableReport } from './sync-report';
import type { ErrorKind, Phase, Phases, SyncReport, TableReport } from './sync-report';

/** The phases in their order, and how far the synchronisation is at the end of each. */
const STEPS: [Phase, number][] = [
  ['downloadDocs', 20],
  ['getDocs', 24],
  ['organize', 25],
  ['executeWebPost', 45],
  ['executeWebUpdate', 60],
  ['executeLocCreate', 70],
  ['executeLocUpdate', 80],
  ['executeLocDelete', 82],
];

/** The phases that may take long, with the documents that each works on. */
const WORK: Partial<Record<Phase, Exclude<keyof SyncPlan, 'tablesOrder'>>> = {
  executeWebPost: 'elementsToCreateOnWeb',
  executeWebUpdate: 'elementsToUpdateOnWeb',
  executeLocCreate: 'elementsToCreateLocaly',
  executeLocUpdate: 'elementsToUpdateLocaly',
};

/** The record of the synchronisation in progress, or of the last one. */
@Injectable({ providedIn: 'root' })
export class SyncReportService {
  private readonly liveReportService = inject(LiveReportService);
  private readonly mediaStarts = new Map<object, number>();
  private sync?: Synchronization;
  private report = createReport();
  private tableFailures: SyncError[] = [];
  /** The position in `STEPS` of the phase in progress. */
  private step = 0;
  /** How many documents and files that phase has to work on, and with how many it is done. */
  private work = 0;
  private doneWork = 0;
  private toldAt = 0;
  private toldProgress = 0;

  start(sync: Synchronization): void {
    this.sync = sync;
    this.report = createReport();
    this.tableFailures = [];
    this.mediaStarts.clear();
    this.report.globalData.startTime = this.now();
    this.startStep(0);
    this.updateProgress(1);
  }

  /** Ends a phase of the whole synchronisation, begins the next one, and tells the page. */
  endPhaseOfAll(phase: Phase): void {
    const index = STEPS.findIndex(([name]) => name === phase);
    this.endPhase(this.report.globalData, phase);
    if (index + 1 < STEPS.length) {
      this.startStep(index + 1);
    }
    this.updateProgress(STEPS[index][1]);
  }

  /** Tells the page now and then how far a long phase is: so many more documents or files are done. */
  addDone(count: number): void {
    this.doneWork += count;
    const silence = this.now() - this.toldAt;
    if (!this.work || silence < TIMERS.progress) {
      return;
    }
    const [, start] = STEPS[this.step - 1];
    const [, end] = STEPS[this.step];
    const progress = start + Math.floor(((end - start) * this.doneWork) / this.work);
    // The page answers to each event, but one that has opened meanwhile waits for the next.
    if (progress > this.toldProgress || silence > 3 * TIMERS.progress) {
      this.updateProgress(progress);
    }
  }

  /** Ends the planning. */
  endOrganize(plan: SyncPlan): void {
    this.report.plan = plan;
    this.startPhase(this.report.globalData, 'executeTotal');
    this.endPhaseOfAll('organize');
  }

  stop(): void {
    const { globalData } = this.report;
    globalData.endTime = this.now();
    globalData.duration = globalData.endTime - (globalData.startTime ?? globalData.endTime);
    this.endPhase(globalData, 'executeTotal');
    globalData.docDLDurationSummable =
      (globalData.docDLLastEnd ?? 0) - (globalData.docDlFirstStart ?? 0);
    this.updateProgress(100);
  }

  /** Does the work of a phase table by table, and tells how long each took. */
  async eachTable(
    phase: Phase,
    tableNames: readonly string[],
    work: (tableName: string) => Promise<void>,
  ): Promise<void> {
    for (const tableName of tableNames) {
      this.startTable(phase, tableName);
      await work(tableName);
      this.endTable(phase, tableName);
    }
  }

  startTable(phase: Phase, tableName: string): void {
    this.startPhase(this.getTableReport(tableName), phase);
  }

  endTable(phase: Phase, tableName: string): void {
    this.endPhase(this.getTableReport(tableName), phase);
  }

  startDlMedias(document: object): void {
    this.mediaStarts.set(document, this.now());
    this.report.globalData.docDlFirstStart ??= this.now();
  }

  stopDlMedias(document: object): void {
    const { globalData } = this.report;
    globalData.docDlDuration += this.now() - (this.mediaStarts.get(document) ?? this.now());
    globalData.docDLLastEnd = this.now();
  }

  addCreateLocaly(tableName: string, count: number): void {
    this.report.globalData.documents.createdLocaly += count;
    this.getTableReport(tableName).documents.createdLocaly += count;
    this.addDone(count);
  }

  /** A failure of one table stands in its own record too. */
  addError(kind: ErrorKind, error: unknown): void {
    const { errors } = this.report.globalData;
    if (error instanceof SyncError) {
      this.tableFailures.push(error);
      errors[kind].push(error.baseError);
      this.getTableReport(error.tableName).errors[kind as 'download' | 'getting']?.push(
        error.baseError,
      );
    } else {
      errors[kind].push(error);
    }
  }

  getReport(): SyncReport {
    return this.report;
  }

  /** Why tables were not exchanged, or not all of them. */
  getTableFailures(): readonly SyncError[] {
    return this.tableFailures;
  }

  /** What the device log says of the synchronisation. The counts are those of tables, not of documents. */
  getDistantLogReport(): { plan: Record<string, number>; errors: Record<ErrorKind, unknown[]> } {
    const count = this.report.plan?.tablesOrder.length ?? 0;
    return {
      plan: {
        elementsToCreateLocaly: count,
        elementsToCreateOnWeb: count,
        elementsToUpdateLocaly: count,
        elementsToDeleteLocaly: count,
        elementsToUpdateOnWeb: count,
        elementsUpToDate: count,
      },
      errors: this.report.globalData.errors,
    };
  }

  private getTableReport(tableName: string): TableReport {
    return (this.report.tableData[tableName] ??= createTableReport(tableName));
  }

  private startStep(step: number): void {
    const [phase] = STEPS[step];
    const list = WORK[phase];
    const tables = list && this.report.plan ? Object.values(this.report.plan[list]) : [];
    this.step = step;
    this.work = tables.flat().reduce((sum, element) => sum + 1 + countFiles(element), 0);
    this.doneWork = 0;
    this.startPhase(this.report.globalData, phase);
  }

  private startPhase({ phaseStarts }: Phases, phase: Phase): void {
    phaseStarts[phase] = this.now();
  }

  private endPhase({ phaseStarts, phaseDuration }: Phases, phase: Phase): void {
    const start = phaseStarts[phase];
    phaseDuration[phase] = start === null ? null : this.now() - start;
  }

  private updateProgress(progress: number): void {
    this.toldAt = this.now();
    this.toldProgress = progress;
    if (this.sync) {
      this.liveReportService.updateProgress(progress, this.sync);
    }
  }

  private now(): number {
    return Date.now();
  }
}
