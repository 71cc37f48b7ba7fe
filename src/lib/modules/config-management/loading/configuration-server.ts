/*
 * Turns the project codes, tags, branches and live codes of its callers into GET requests to the
 * configuration server. A method builds an encoded path and hands it to the private get, which
 * puts the server's address before it and passes the request to receive. Information of a tag and
 * whole versions take a detour through the early answers, so that a question the page has already
 * asked need not go out twice. The class keeps no state of its own besides the HTTP client.
 */
import { HttpClient, HttpParams, HttpRequest } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { receive } from '#lib/actions/framework/http/receive';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import type { LiveChange } from '#lib/documents/server-messages';
import { toBase64 } from '#lib/shared/utils/to-base64';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { useEarlyInfo, useEarlyVersion } from './use-early-answers';
import { branchPath, infoOfTagPath, path, versionPath } from './request-path';

/** The player's requests to the configuration server. Each emits its answer once, or fails. */
@Injectable({ providedIn: 'root' })
export class ConfigurationServer {
  private readonly http = inject(HttpClient);

  getInfoOfTag(code: string, tag: string, appVersion: string | number): Observable<ConfigInfo> {
    const infoPath = infoOfTagPath(code, tag);
    // useEarlyInfo compares this text with the address asked early, so query and order must match
    // to the character; a difference only costs a second request.
    const url = `${EnvironmentLoader.getConfigUrl()}${infoPath}?appVersion=${appVersion}`;
    return useEarlyInfo(url, this.get(infoPath, { appVersion }));
  }

  getInfoOfBranch(code: string, branch: string): Observable<ConfigInfo> {
    // The branch is joined outside the template, which would encode its slashes: "work/a" would
    // become "work%2Fa".
    return this.get(path`/config/${code}/get-config-info-config/` + branchPath(branch));
  }

  getInfoOfLiveSlot(code: string, liveCode: string): Observable<ConfigInfo> {
    return this.get(path`/config/${code}/get-config-info-live/${liveCode}`);
  }

  getVersion(code: string, commitId: string): Observable<ConfigVersion> {
    // This constant hides the imported path tag inside the method.
    const path = versionPath(code, commitId);
    return useEarlyVersion(`${EnvironmentLoader.getConfigUrl()}${path}`, this.get(path));
  }

  getVersionOfLiveSlot(
    code: string,
    liveCode: string,
  ): Observable<Pick<ConfigVersion, 'projectCode' | 'configRaw'>> {
    return this.get(path`/config/${code}/get-config-live/${liveCode}/full`);
  }

  /** What the designer changed with a live id. */
  getLiveChange(code: string, liveCode: string, lastLiveId: string): Observable<LiveChange> {
    return this.get(path`/config/${code}/get-config-live/${liveCode}`, { lastLiveId });
  }

  /** Where the archive of these assets can be fetched. */
  getAssetArchiveUrl(code: string, assetNames: string[]): Observable<{ dlUrl: string }> {
    // Base64 needs no encoding in a path, where its "/", "+" and "=" stand for themselves.
    return this.get(path`/asset/${code}/get-zip-url/` + toBase64(assetNames.join('_')));
  }

  private get<Answer>(path: string, params?: Record<string, string | number>): Observable<Answer> {
    // The path must arrive encoded, since nothing is encoded here. Without params the address gets
    // no query.
    const url = `${EnvironmentLoader.getConfigUrl()}${path}`;
    return receive(
      this.http,
      new HttpRequest('GET', url, { params: new HttpParams({ fromObject: params }) }),
    );
  }
}
