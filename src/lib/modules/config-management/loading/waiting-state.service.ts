import { Injectable, inject } from '@angular/core';
import type { SavedState } from '#lib/config-management/loading/settings/loading-settings';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';

/** What the pages shared before a restart, while the project asks who is there. */
@Injectable({ providedIn: 'root' })
export class WaitingStateService {
  private readonly accessStore = inject(AccessStoreService);
  private readonly updateStore = inject(UpdateStoreService);
  private readonly transfer = inject(TransferService);
  private state?: SavedState;

  hold(state: SavedState | undefined): void {
    this.state = state;
  }

  /** Puts it back for the user whose sign-in has opened the same database, and forgets it for any other. */
  meet(isSignedIn: boolean): void {
    const { state } = this;
    const { currentDbName } = StaticConfig;
    if (!state || !currentDbName) {
      return;
    }
    this.state = undefined;
    // A database that is open before anybody has signed in tells nothing of the user.
    if (isSignedIn && currentDbName === state.databaseName) {
      const present = this.accessStore.getStoreState();
      Object.entries(state.nonPersistedStoreData ?? {})
        .filter(([key]) => !(key in present))
        .forEach(([key, value]) => this.updateStore.setConfigData(key, value));
      this.transfer.setFlowData({ ...state.flows, ...this.transfer.getFlowData() });
    }
  }
}
