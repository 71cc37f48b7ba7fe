import { HttpClient } from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, concat, ignoreElements, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ConfigVersion } from '#lib/config-management/state/config-document';
import { ConfigurationServer } from './configuration-server';

/** Fetches a project's assets and puts them where pages look for them. */
export abstract class AssetManagementCommon {
  private readonly http = inject(HttpClient);
  private readonly server = inject(ConfigurationServer);

  /** Emits the same version once its assets have been dealt with. Never fails: pages open without them too. */
  getAndSaveAssets(version: ConfigVersion): Observable<ConfigVersion> {
    const assetNames = version.configRaw.assets?.map(({ assetName }) => assetName) ?? [];
    if (assetNames.length === 0) {
      return of(version);
    }
    const { projectCode } = version;
    const saved = this.server.getAssetArchiveUrl(projectCode, assetNames).pipe(
      switchMap(({ dlUrl }) => this.getFile(dlUrl)),
      switchMap((archive) => this.manageAssetZipFile(projectCode, archive)),
      ignoreElements(),
      catchError((failure: unknown) => {
        console.error('Error during getting assets', failure);
        return of();
      }),
    );
    return concat(saved, of(version));
  }

  /** Completes when the load may go on. */
  abstract manageAssetZipFile(projectCode: string, archive: Blob): Observable<unknown>;

  /** The archive lies outside the project's back end, and so its credentials stay at home. */
  private getFile(url: string): Observable<Blob> {
    return this.http.get(url, { headers: { Accept: '*/*' }, responseType: 'blob' });
  }
}
