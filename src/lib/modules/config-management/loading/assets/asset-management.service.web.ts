import { Injectable, inject } from '@angular/core';
import { first, from, lastValueFrom, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigVersion } from '#lib/documents/config-document';
import { whenIdle } from '#lib/shared/utils/when-idle';
import { openMediaDatabase } from '#lib/storage/files/media-database';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { AssetManagementCommon } from './asset-management.common';
import { unpackAssets } from './unpack-assets';

/** Puts assets into the browser's file store. */
@Injectable({ providedIn: 'root' })
export class AssetManagementService extends AssetManagementCommon {
  private readonly fileManager = inject(FileManagerService);

  /**
   * The first page does not wait: its pictures do. They come when the first of them is to be shown, or
   * behind the page, which would otherwise share the network with them.
   */
  override fetchForLoad(version: ConfigVersion): Observable<ConfigVersion> {
    if (version.configRaw.assets?.length) {
      // The page may be closed before they are asked for.
      this.setUnfinished(version.projectCode, true);
    }
    let arrival: Promise<unknown> | undefined;
    const fetchOnce = () => (arrival ??= lastValueFrom(this.getAndSaveAssets(version)));
    this.fileManager.awaitAssets(fetchOnce);
    StaticConfig.configLoading
      .pipe(first((state) => state === 'fullLoaded' || state === 'fullReloaded'))
      .subscribe(() => whenIdle(() => void fetchOnce()));
    return of(version);
  }

  override manageAssetZipFile(projectCode: string, archive: Blob): Observable<void> {
    return from(this.unpack(projectCode, archive));
  }

  /** All files of the archive replace earlier ones of their names together, or none does. */
  private async unpack(projectCode: string, archive: Blob): Promise<void> {
    const [files, database] = await Promise.all([unpackAssets(archive), openMediaDatabase()]);
    try {
      const { store, done } = database.transaction('main', 'readwrite');
      const writes = files.map(async ({ name, content }) => {
        const storedName = FileManagerService.getAssetFileName(name, projectCode);
        const key = await store.index('name').getKey(storedName);
        await store.put({ ...(key && { _id: key }), name: storedName, blob: content });
      });
      await Promise.all([...writes, done]);
    } finally {
      database.close();
    }
    this.fileManager.forgetAddresses();
    this.setUnfinished(projectCode, false);
  }
}
