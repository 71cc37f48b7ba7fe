import { Injectable } from '@angular/core';

/** Only phones follow a project while its designer edits it. */
@Injectable({ providedIn: 'root' })
export class ConfigLiveService {
  launchAutoRelaod(): void {}

  getConfigInfoAndManageFullReload(_projectCode: string): void {
    throw new Error('MobileLiveFullReload scenario is only available on mobile');
  }
}
