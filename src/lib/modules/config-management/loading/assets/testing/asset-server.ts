/*
 * Stands in for the server in tests of the asset step: one helper builds a version that names
 * assets, the other answers the request for an address and then the download from it.
 */
import type { HttpTestingController } from '@angular/common/http/testing';
import { strToU8, zipSync } from 'fflate';
import type { ConfigVersion } from '#lib/documents/config-document';

export function versionWithAssets(...assetNames: string[]): ConfigVersion {
  const assets = assetNames.map((assetName) => ({ name: assetName, assetName }));
  return {
    projectCode: 'a',
    configCommitId: 'c1',
    configRaw: { assets },
  } as unknown as ConfigVersion;
}

/** Answers both requests of an asset step; the files hold the given texts. Gives the names asked for. */
export function serveAssets(http: HttpTestingController, files: Record<string, string>): string {
  const prefix = 'http://server/asset/a/get-zip-url/';
  const request = http.expectOne(({ url }) => url.startsWith(prefix));
  request.flush({ dlUrl: 'http://files/archive' });
  const entries = Object.entries(files).map(([name, text]) => [name, strToU8(text)]);
  const archive = zipSync(Object.fromEntries(entries)) as Uint8Array<ArrayBuffer>;
  // This request must go out as soon as the first is answered, since nothing here waits for it.
  http.expectOne('http://files/archive').flush(new Blob([archive]));
  // atob gives one character per byte, so a name such as é.png comes back right only once the
  // bytes are decoded as UTF-8.
  const bytes = Uint8Array.from(atob(request.request.url.slice(prefix.length)), (character) =>
    character.charCodeAt(0),
  );
  return new TextDecoder().decode(bytes);
}
