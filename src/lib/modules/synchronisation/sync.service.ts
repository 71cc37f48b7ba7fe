import { inject, Injectable, Injector, NgZone } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { AsyncSubject, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { Newcomer } from '#lib/config-management/model/state/newcomer';
import { Workplace } from '#lib/config-management/model/state/workplace';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    syncService: SyncService;
  }
}

/** Synchronises the local database with the back end of the project, one run at a time. */
@Injectable({ providedIn: 'root' })
export class SyncService implements OnDestroy {
  private readonly injector = inject(Injector);
  private readonly zone = inject(NgZone);
  private isInProgress = false;
  private isStopped = false;

  /**
   * Starts a run, which goes on when nobody listens any more, and emits its report. Fails at once while
   * another one is in progress.
   */
  launch(sync: Synchronization): Observable<ActionReport> {
    if (this.isInProgress) {
      throw new Error('Cannot launch 2 sync in parallel');
    }
    const { current: workplace } = Workplace;
    const isOfUser = () => workplace.isPresent && !Newcomer.isStrangerTo(workplace);
    if (!isOfUser()) {
      // His documents leave when he signs in again.
      const errorMessages = ['The user has changed before the synchronisation'];
      return of(new ActionReport({ action: sync, result: 'error', errorMessages }));
    }
    this.isInProgress = true;
    const report = new AsyncSubject<ActionReport>();
    // The page need not be checked for every document.
    this.zone.runOutsideAngular(async () => {
      const result = await this.run(sync, isOfUser);
      this.isInProgress = false;
      this.zone.run(() => {
        report.next(result);
        report.complete();
      });
    });
    return report.asObservable();
  }

  /** The application starts anew, maybe with another project. */
  ngOnDestroy(): void {
    this.isStopped = true;
  }

  private async run(sync: Synchronization, isOfUser: () => boolean): Promise<ActionReport> {
    try {
      const { SyncRunService } = await import('./run/sync-run.service');
      return await this.injector.get(SyncRunService).run(sync, () => this.isStopped, isOfUser);
    } catch (error) {
      console.error('Error during sync', error);
      return new ActionReport({ action: sync, result: 'error', errorMessages: [String(error)] });
    }
  }
}
