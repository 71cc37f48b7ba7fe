import { inject, Injectable } from '@angular/core';
import { ConfigLocalStorageService } from '#lib/config-management/settings/config-local-storage.service';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { TransferService } from '#lib/dynamic/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { ConfigAccessorService } from './config-accessor.service';
import { ConfigReloadService } from './config-reload.service';

/** Loads a project as its designer edits it. It does not follow further edits yet. */
@Injectable({ providedIn: 'root' })
export class ConfigLiveService {
  private readonly accessor = inject(ConfigAccessorService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly reload = inject(ConfigReloadService);
  private readonly transfer = inject(TransferService);

  /** Called after each load. Polling for edits is still to come. */
  launchAutoRelaod(): void {
    if (Config.IS_MOBILE_NATIVE && ConfigLocalStorageService.getNextLoadingLaunchLive()) {
      console.warn('Following live edits is not available yet');
      ConfigLocalStorageService.setNextLoadingLaunchLive(false);
    }
  }

  /** Loads the project's live slot; a failure to reach it is logged, and nothing is reloaded. */
  getConfigInfoAndManageFullReload(projectCode: string): void {
    const { liveCode } = StaticOnlineConfig;
    this.accessor.getConfigInfo({ mode: 'live', projectCode, liveCode }, false).subscribe({
      next: (info) => {
        this.transfer.closeAllModal();
        this.localStorage.deleteConfig(info.projectCode, info.tag);
        this.reload.launchReload('MobileLiveFullReload', info.projectCode, info.tag);
      },
      error: (failure) => console.error('Error during getting config info', failure),
    });
  }
}
