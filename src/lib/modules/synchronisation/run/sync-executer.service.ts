/*
 * Carries one synchronisation through its phases in a fixed order: the two sending services come
 * first, then the three that create, update and delete locally. The same plan and run are handed
 * to every step, and the report is told of each phase as it ends.
 */
import { inject, Injectable } from '@angular/core';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { CreateLocalyService } from '#lib/synchronisation/receive/create-localy.service';
import { DeleteLocalyService } from '#lib/synchronisation/receive/delete-localy.service';
import { FileNamesService } from '#lib/synchronisation/receive/file-names.service';
import { UpdateLocalyService } from '#lib/synchronisation/receive/update-localy.service';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import { CreateOnWebService } from '#lib/synchronisation/send/create-on-web.service';
import { UpdateOnWebService } from '#lib/synchronisation/send/update-on-web.service';
import type { SyncRun } from './sync-run';

/** Carries out a plan. Each phase begins when the one before has ended. */
@Injectable({ providedIn: 'root' })
export class SyncExecuterService {
  private readonly createOnWebService = inject(CreateOnWebService);
  private readonly updateOnWebService = inject(UpdateOnWebService);
  private readonly createLocalyService = inject(CreateLocalyService);
  private readonly updateLocalyService = inject(UpdateLocalyService);
  private readonly deleteLocalyService = inject(DeleteLocalyService);
  private readonly fileNames = inject(FileNamesService);
  private readonly report = inject(SyncReportService);

  /**
   * A step that rejects ends the whole method: no later phase starts, and the report hears nothing
   * of the end of the phase that failed.
   */
  async execute(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.fileNames.learn(run, plan);
    await this.createOnWebService.postElementsAndUpdateDbWebId(plan, run);
    this.report.endPhaseOfAll('executeWebPost');
    await this.updateOnWebService.updateAll(plan, run);
    // Needs the two sending steps behind it and still belongs to the web update, whose end is
    // reported only afterwards. The local phases therefore begin with both calls to the file names
    // completed.
    await this.fileNames.learnFromSent(run, plan);
    this.report.endPhaseOfAll('executeWebUpdate');
    await this.createLocalyService.createAll(plan, run);
    this.report.endPhaseOfAll('executeLocCreate');
    await this.updateLocalyService.updateAll(plan, run);
    this.report.endPhaseOfAll('executeLocUpdate');
    await this.deleteLocalyService.deleteAll(plan, run);
    this.report.endPhaseOfAll('executeLocDelete');
  }
}
