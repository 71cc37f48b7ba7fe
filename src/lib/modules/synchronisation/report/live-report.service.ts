import { inject, Injectable, NgZone } from '@angular/core';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

/** Tells the page how far a synchronisation is. */
@Injectable({ providedIn: 'root' })
export class LiveReportService {
  private readonly transferService = inject(TransferService);
  private readonly zone = inject(NgZone);

  /** The progress is a share of 100. */
  updateProgress(globalProgress: number, { id }: Synchronization): void {
    this.updateModal({ globalProgress }, id ?? '');
  }

  updateModal(synchroState: { globalProgress: number }, actionId: string): void {
    // A synchronisation works where nobody checks the page, but elements answer to each event.
    this.zone.run(() =>
      this.transferService.sendDynamicEvent({
        type: 'SyncUpdate',
        data: { synchroState, actionId },
      }),
    );
  }
}
