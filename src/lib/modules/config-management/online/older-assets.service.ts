import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { Migration } from '#lib/config-management/online/editing/migrations/change-pieces';
import { path } from '#lib/config-management/loading/request-path';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Asset, StoredPage } from '#lib/documents/config-document';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { ConfigHttpService } from './config-http.service';

/** A stored file with all that the server says of it. */
interface CopiedAsset extends Asset {
  s3etag: string;
  s3key: string;
  serverUr: string;
}

/** Copies the media files of older projects to where they lie today. */
@Injectable({ providedIn: 'root' })
export class OlderAssetsService {
  private readonly http = inject(ConfigHttpService);

  /** Ends, once all files are copied, with the change that makes a configuration use the copies. */
  async prepareMigration(): Promise<Migration> {
    const code = StaticConfig.configCode ?? '';
    const list = `${hostOf(EnvironmentLoader.getConfigUrlProjectOld())}${path`/dev/v2/project/${code}/config`}`;
    const { assets } = await firstValueFrom(
      this.http.get<{ assets: { name: string }[] }>(list, {
        params: { tag: 'DEV', device: 'mobile', appVersion: 1 },
      }),
    );
    const copies: CopiedAsset[] = [];
    for (const { name } of assets) {
      copies.push(await this.copy(code, name));
    }
    return (configuration) => {
      const text = JSON.stringify(configuration.pages);
      const used = copies.filter(({ name }) => text.includes(markerOf(name)));
      const changed = used.reduce(
        (pages, { name, assetName }) => pages.replaceAll(markerOf(name), assetName),
        text,
      );
      configuration.pages = JSON.parse(changed) as StoredPage[];
      configuration.assets = [...(configuration.assets ?? []), ...used];
    };
  }

  private async copy(code: string, name: string): Promise<CopiedAsset> {
    const sourceKey = `${code}/${name}`;
    const [, folder, extension = 'bin'] = /^(.*)\/[^/]*?(?:\.([^./]+))?$/.exec(sourceKey) ?? [];
    const assetName = `${ComponentUtils.generateId()}.${extension}`;
    const host = hostOf(EnvironmentLoader.getConfigUrl());
    const { CopyObjectResult } = await firstValueFrom(
      this.http.put<{ CopyObjectResult: { ETag: string } }>(`${host}/dev/utils/copy-s3-file`, {
        sourceBucket: 'tavlo-app-asset',
        destinationBucket: 'tavlo-app-asset-v2',
        sourceKey,
        destinationKey: `${folder}/${assetName}`,
      }),
    );
    const serverUr = host + path`/dev/asset/${code}/get-one/${assetName}`;
    return { s3etag: CopyObjectResult.ETag, s3key: sourceKey, assetName, serverUr, name };
  }
}

/** How pages name an older file, as it stands in their text. */
function markerOf(name: string): string {
  return JSON.stringify(`__${name}__`).slice(1, -1);
}

/** Older files are reached by the development stage of a server, whichever stage the designer works with. */
function hostOf(address = ''): string {
  return new URL(address).origin;
}
