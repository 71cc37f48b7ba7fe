/*
 * Unpacks a project's asset archive and writes its files through the platform, detached from the
 * caller. The work starts with the call, not with a subscription, and the returned stream
 * completes at once, so neither the end nor a failure reaches the subscriber.
 */
import { Injectable } from '@angular/core';
import { EMPTY } from 'rxjs';
import type { Observable } from 'rxjs';
import { platform } from '#platform';
import { AssetManagementCommon } from './asset-management.common';
import { unpackAssets } from './unpack-assets';

/** Puts assets into the project's folder on the phone, while the load goes on. */
@Injectable({ providedIn: 'root' })
export class AssetManagementService extends AssetManagementCommon {
  override manageAssetZipFile(projectCode: string, archive: Blob): Observable<never> {
    this.unpack(projectCode, archive).catch((failure) =>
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
    // Reached only when all writes have succeeded; after a rejected one the project's state is not
    // touched here.
    this.setUnfinished(projectCode, false);
  }
}
