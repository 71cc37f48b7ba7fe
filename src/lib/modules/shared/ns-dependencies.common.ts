import type { SafeResourceUrl } from '@angular/platform-browser';
import { readInstallation } from '#lib/shared/environment/installation';
import { platform } from '#platform';

/** What the library asks of the browser or phone that it runs on. */
export abstract class NsDependenciesCommon {
  static readonly connectionType = {
    none: 0,
    wifi: 1,
    mobile: 2,
    ethernet: 3,
    bluetooth: 4,
  } as const;

  static getConnectionType(): number {
    return this.connectionType[platform.device.connectionType()];
  }

  /** The version code by which the configuration server chooses what this application can run. */
  getAppVersion(): string {
    return String(readInstallation().versionCode ?? 1);
  }

  /** Marks an address as one that a frame may show. */
  abstract bypassSecurityTrustResourceUrl(address: string): SafeResourceUrl;
}
