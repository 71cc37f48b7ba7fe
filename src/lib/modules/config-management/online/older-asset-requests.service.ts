/*
 * Lists, uploads, changes and deletes the media files of the loaded project. The requests share
 * one address, worked out anew from static state at each call, so the service follows a change of
 * project without being told.
 */
import { Injectable, inject } from '@angular/core';
import { from, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { path } from '#lib/config-management/loading/request-path';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ConfigHttpService } from './config-http.service';
import { readBase64 } from './read-base64';

/** A file as the older project API keeps it. */
export interface OlderAsset {
  api_id: string;
  name: string;
  /** Its address. */
  path: string;
  project: string;
}

/** The requests for the media files of the older project API. */
@Injectable({ providedIn: 'root' })
export class OlderAssetRequestsService {
  private readonly http = inject(ConfigHttpService);

  getAll(): Observable<OlderAsset[]> {
    return this.http.get(this.address);
  }

  upload(file: File): Observable<OlderAsset> {
    const { name, type } = file;
    // Both are read before the file is, so address and body name the same project even if another
    // one is opened meanwhile.
    const { address, code: project } = this;
    // The post waits for a subscriber and for the file's content; when the reading fails, nothing
    // is sent and the error is passed on.
    return from(readBase64(file)).pipe(
      switchMap((value) =>
        this.http.post<OlderAsset>(address, { asset: { name, type, project, value } }),
      ),
    );
  }

  save(asset: OlderAsset): Observable<unknown> {
    return this.http.put(this.address, { asset });
  }

  delete(asset: OlderAsset): Observable<unknown> {
    // The address is that of the whole collection, so the body has to tell which file is meant.
    return this.http.delete(this.address, { body: { asset } });
  }

  private get address(): string {
    return `${EnvironmentLoader.getConfigUrlProjectOld()}${path`${this.code}/asset`}`;
  }

  private get code(): string {
    return StaticConfig.configCode ?? '';
  }
}
