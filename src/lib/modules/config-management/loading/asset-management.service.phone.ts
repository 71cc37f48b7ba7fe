/*
 * Writes the files of a fetched archive into a folder named after the project, without holding up
 * the load. The observable handed back completes at once, while the files are written one after
 * another.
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
  override manageAssetZipFile(projectCode: string, archive: Blob): Observable<unknown> {
    // Nobody awaits this promise, so unpack has to catch its own failures.
    void this.unpack(projectCode, archive);
    return EMPTY;
  }

  private async unpack(projectCode: string, archive: Blob): Promise<void> {
    try {
      for (const { name, content } of await unpackAssets(archive)) {
        await platform.files.write(`ASSET_${projectCode}/${name}`, content);
      }
    } catch (failure) {
      console.error('Error during unpacking assets', failure);
    }
  }
}
