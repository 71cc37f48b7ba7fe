/*
 * Lists, uploads and deletes a project's media files over HTTP. Each method builds its address
 * from the project code at the moment of the call and hands it to ConfigHttpService. An upload
 * first reads the file as Base64, then posts it with a generated id, its content type and its
 * extension.
 */
import { Injectable, inject } from '@angular/core';
import { defer, map, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { path } from '#lib/config-management/loading/request-path';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { SentAsset, ServerAsset } from '#lib/documents/server-messages';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ConfigHttpService } from './config-http.service';
import { readBase64 } from './read-base64';

/** The requests for the media files that a project keeps on the configuration server. */
@Injectable({ providedIn: 'root' })
export class AssetRequestsService {
  private readonly http = inject(ConfigHttpService);

  getAll(): Observable<ServerAsset[]> {
    return this.http.get(this.address(path`${this.code}/get-all`));
  }

  /** Tells how much has been sent, from 0 to 1. */
  upload(file: File, onProgress: (share: number) => void): Observable<void> {
    // Reading starts only on subscription, and a second subscription would read again and send
    // another id.
    const body = defer(() => readBase64(file)).pipe(
      map((content): SentAsset => ({
        id: ComponentUtils.generateId(),
        file: content,
        contentType: file.type,
        extension: getExtension(file),
      })),
    );
    // Fixed before the file is read, so opening another project meanwhile doesn't redirect the
    // upload.
    const url = this.address(path`${this.code}/create`);
    return body.pipe(
      switchMap((content) => this.http.post(url, content, onProgress)),
      map(() => undefined),
    );
  }

  delete(assetName: string): Observable<unknown> {
    return this.http.delete(this.address(path`${this.code}/delete/${assetName}`));
  }

  private address(end: string): string {
    return `${EnvironmentLoader.getConfigUrl()}/asset/${end}`;
  }

  private get code(): string {
    return StaticConfig.configCode ?? '';
  }
}

/** The text after the last point of the name, or the whole name. */
function getExtension({ name }: File): string {
  // Without a point lastIndexOf gives -1, so the slice starts at 0: README stays whole, while
  // photo.final.png gives png.
  return name.slice(name.lastIndexOf('.') + 1);
}
