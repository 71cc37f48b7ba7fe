/*
 * Saves the files of a fetched archive in the browser's file store, and completes only when the
 * last of them is saved.
 */
import { inject, Injectable } from '@angular/core';
import { forkJoin, from, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { AssetManagementCommon } from './asset-management.common';
import { unpackAssets } from './unpack-assets';

/** Puts assets into the browser's file store; the load waits for it. */
@Injectable({ providedIn: 'root' })
export class AssetManagementService extends AssetManagementCommon {
  private readonly fileManager = inject(FileManagerService);

  /**
   * An archive without files gives forkJoin an empty list, which completes at once, so the load
   * still goes on.
   */
  override manageAssetZipFile(projectCode: string, archive: Blob): Observable<unknown> {
    return from(unpackAssets(archive)).pipe(
      switchMap((files) =>
        forkJoin(
          files.map(({ name, content }) => {
            // The name depends on the project too, which keeps equally named assets of two
            // projects apart.
            const storedName = FileManagerService.getAssetFileName(name, projectCode);
            return this.fileManager.saveFile(content, storedName, 'asset');
          }),
        ),
      ),
    );
  }
}
