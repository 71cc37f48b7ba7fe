import { HttpClient, HttpHeaders, HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import {
  AsyncSubject,
  catchError,
  concat,
  defer,
  EMPTY,
  firstValueFrom,
  ignoreElements,
  map,
  of,
  race,
  switchMap,
  timer,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { receive } from '#lib/actions/framework/http/receive';
import { ConfigurationServer } from '#lib/config-management/loading/configuration-server';
import type { ConfigVersion } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import { fetchUnzip } from './unpack-assets';

/** Fetches a project's assets and puts them where pages look for them. */
export abstract class AssetManagementCommon {
  /** Ends with the step that began last, however long that takes. */
  protected arrival: Promise<unknown> = Promise.resolve();

  private readonly http = inject(HttpClient);
  private readonly server = inject(ConfigurationServer);

  /** What a load waits for before its first page opens. */
  fetchForLoad(version: ConfigVersion): Observable<ConfigVersion> {
    return this.getAndSaveAssets(version);
  }

  /**
   * Emits the same version when its assets are there, after a few seconds at the latest. Never fails: pages
   * open without them too.
   */
  getAndSaveAssets(version: ConfigVersion): Observable<ConfigVersion> {
    const { projectCode, configRaw } = version;
    const assetNames = configRaw.assets?.map(({ assetName }) => assetName) ?? [];
    if (assetNames.length === 0) {
      return of(version);
    }
    const saved = defer(() => {
      this.setUnfinished(projectCode, true);
      fetchUnzip().catch(() => null);
      return this.server.getAssetArchiveUrl(projectCode, assetNames);
    }).pipe(
      switchMap(({ dlUrl }) => this.getFile(dlUrl)),
      switchMap((archive) => this.manageAssetZipFile(projectCode, archive)),
      ignoreElements(),
      catchError((failure: unknown) => {
        console.error('Error during getting assets', failure);
        return EMPTY;
      }),
    );
    // What takes longer goes on behind the first page.
    const isDone = new AsyncSubject<ConfigVersion>();
    concat(saved, of(version)).subscribe(isDone);
    this.arrival = firstValueFrom(isDone);
    return race(isDone, timer(TIMERS.startWithoutServer).pipe(map(() => version)));
  }

  /** Fetches what an earlier load of the same version could not. Nobody waits for it but pictures. */
  resume(version: ConfigVersion): void {
    if (platform.settings.get(unfinishedKey(version.projectCode)) !== null) {
      this.fetchForLoad(version).subscribe();
    }
  }

  /** Completes when the load may go on. */
  abstract manageAssetZipFile(projectCode: string, archive: Blob): Observable<unknown>;

  protected setUnfinished(projectCode: string, isUnfinished: boolean): void {
    const key = unfinishedKey(projectCode);
    try {
      if (isUnfinished) {
        platform.settings.set(key, 'true');
      } else {
        platform.settings.remove(key);
      }
    } catch (failure) {
      console.warn('Unfinished assets could not be noted', failure);
    }
  }

  /** The archive is no business of the project's back end, whose credentials stay out of it. */
  private getFile(url: string): Observable<Blob> {
    const headers = new HttpHeaders({ Accept: '*/*' });
    return receive(this.http, new HttpRequest('GET', url, { headers, responseType: 'blob' }));
  }
}

/** The setting that a project has while not all of its assets are there. */
function unfinishedKey(projectCode: string): string {
  return `${projectCode}_unfinishedAssets`;
}
