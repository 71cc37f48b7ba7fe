import { Injectable, inject } from '@angular/core';
import { EMPTY } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ConfigVersion } from '#lib/documents/config-document';
import { platform } from '#platform';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { AssetManagementCommon } from './asset-management.common';
import { unpackAssets } from './unpack-assets';

/** Belongs to the process: another project opens with a restart, while its assets still arrive. */
const holder = globalThis as { assetsArrival?: Promise<unknown> };

/** Puts assets into the project's folder on the phone, while the load goes on. Pictures wait for theirs. */
@Injectable({ providedIn: 'root' })
export class AssetManagementService extends AssetManagementCommon {
  private unpacked?: Promise<void>;

  constructor() {
    super();
    inject(FileManagerService).awaitAssets(async () => holder.assetsArrival);
  }

  override getAndSaveAssets(version: ConfigVersion): Observable<ConfigVersion> {
    const saved = super.getAndSaveAssets(version);
    holder.assetsArrival = this.arrival.then(() => this.unpacked);
    return saved;
  }

  override manageAssetZipFile(projectCode: string, archive: Blob): Observable<never> {
    this.unpacked = this.unpack(projectCode, archive).catch((failure) =>
      console.error('Error during unpacking assets', failure),
    );
    return EMPTY;
  }

  private async unpack(projectCode: string, archive: Blob): Promise<void> {
    const files = await unpackAssets(archive);
    await Promise.all(
      files.map(({ name, content }) =>
        platform.files.write(`ASSET_${projectCode}/${name}`, content),
      ),
    );
    this.setUnfinished(projectCode, false);
  }
}
