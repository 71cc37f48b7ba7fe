import { inject, Injectable } from '@angular/core';
import { HttpErrorResponse } from '@angular/common/http';
import {
  catchError,
  defer,
  from,
  identity,
  map,
  of,
  retry,
  switchMap,
  tap,
  throwError,
  timer,
} from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import { waitLess } from '#lib/actions/framework/http/receive';
import { EDITED_TAG } from '#lib/config-management/model/state/edited-tag';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { applyCommit } from '#lib/config-management/loading/apply-commit';
import type { ConfigInfo, ConfigVersion, ImpactedConfig } from '#lib/documents/config-document';
import { Config } from '#lib/shared/config';
import { ConfigLoadingError } from '#lib/shared/log/config-loading-error';
import { TIMERS } from '#lib/shared/timers';
import { AssetManagementService } from '#variant/config-management/loading/assets/asset-management.service';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { ConfigurationServer } from './configuration-server';
import { createEmptyConfiguration } from './empty-configuration';
import { fetchKindsOfStart } from './kinds-in-advance';

/** Which configuration information is wanted. */
export type InfoRequest =
  | { mode: 'prod'; projectCode: string; tag?: string }
  | { mode: 'config'; projectCode: string; branchName: string }
  | { mode: 'live'; projectCode: string; liveCode: string }
  | { mode: 'commit-reload'; projectCode: string; commitId: string };

/** Gets configurations from the server, or from the cache when that is current or the server is out of reach. */
@Injectable({ providedIn: 'root' })
export class ConfigAccessorService {
  private readonly server = inject(ConfigurationServer);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly assets = inject(AssetManagementService);
  private readonly nsDependencies = inject(NsDependencies);
  /** The designer keeps edits of his own, and says how they get into a version. */
  makeEdits?: (version: ConfigVersion) => Promise<ConfigVersion>;

  getDefaultTag(): string {
    return EnvironmentLoader.env.defaultProjectTag ?? '';
  }

  /** Emits the information once, or fails with a `ConfigLoadingError`. Only a tag's comes from the cache too. */
  getConfigInfo(request: InfoRequest, save: boolean): Observable<ConfigInfo> {
    return defer(() => {
      const cached = this.getCachedInfo(request);
      return this.requestInfo(request).pipe(
        map((info) => requireInfo(info, cached)),
        tap(({ faults }) => {
          if (faults) {
            void import('./project-faults').then(({ showFaults }) => showFaults(faults));
          }
        }),
        cached ? waitLess((late) => save && this.keepForNextStart(late, request)) : identity,
        catchError((failure: unknown) => {
          console.error('Error during getting config info from web', failure);
          // Only who edits the files of a project has to see at once that they can't be read.
          return cached && getFault(failure)?.errorCode !== 'UnreadableProjectException'
            ? of(cached)
            : failLoading('Error in getting last config version', failure);
        }),
      );
    }).pipe(tap((info) => save && this.localStorage.setConfigInfo(info, this.getAsked(request))));
  }

  /** Emits the version that the information names, or fails with a `ConfigLoadingError`. */
  getConfig(info: ConfigInfo, save: boolean): Observable<ConfigVersion> {
    return defer(() => {
      const { projectCode, tag } = info;
      if (this.localStorage.isConfigCurrent(info)) {
        StaticConfig.loadingStep?.next('noNew');
        return this.getCachedConfig(info).pipe(tap((version) => this.assets.resume(version)));
      }
      StaticConfig.loadingStep?.next('dlNew');
      const isCached = tag !== EDITED_TAG && this.localStorage.hasConfig(projectCode, tag);
      return this.download(info).pipe(
        isCached ? waitLess((late) => save && this.keepLate(late, info)) : identity,
        tap((version) => this.refuseBroken(version, isCached)),
        // As downloaded: the designer may still drop a commit that is not pushed. What could not start is
        // asked for again at the next start.
        tap((version) => {
          if (save && canStart(version)) {
            this.localStorage.setConfig(projectCode, tag, version);
          }
        }),
        switchMap((version) => this.complete(version, info)),
        catchError((failure: unknown) => this.getCachedConfig(info, failure)),
      );
    });
  }

  /** Emits the version that the information names, always from the server. */
  getConfigFromWeb(info: ConfigInfo): Observable<ConfigVersion> {
    return this.download(info).pipe(switchMap((version) => this.complete(version, info)));
  }

  /** Emits the version once it holds the designer's edits that are not pushed yet; a phone knows none. */
  applyNotPushedCommits(version: ConfigVersion): Observable<ConfigVersion> {
    if (!Config.IS_WEB) {
      return of(version);
    }
    if (this.makeEdits) {
      return from(this.makeEdits(version));
    }
    const { projectCode } = version;
    this.localStorage
      .getCommits(projectCode, this.localStorage.getCurrentGitBranch(projectCode))
      .forEach(({ impactedConfig }) => this.applyCommit(version, impactedConfig));
    return of(version);
  }

  applyCommit(version: ConfigVersion, impactedConfig: ImpactedConfig): void {
    version.configRaw = applyCommit(version.configRaw, impactedConfig);
  }

  /** The version comes first: without it, a start that finds no server would miss it. */
  private keepForNextStart(info: ConfigInfo, request: InfoRequest): void {
    const version: Observable<unknown> = this.localStorage.isConfigCurrent(info)
      ? of(info)
      : this.download(info).pipe(tap((late) => this.keepLate(late, info)));
    version.subscribe({
      next: () => this.localStorage.setConfigInfo(info, this.getAsked(request)),
      error: (failure) => console.error('Error during getting the next version', failure),
    });
  }

  private keepLate(version: ConfigVersion, { projectCode, tag }: ConfigInfo): void {
    this.refuseBroken(version, true);
    this.localStorage.setConfig(projectCode, tag, version);
    this.assets.getAndSaveAssets(version).subscribe();
  }

  private getCachedInfo(request: InfoRequest): ConfigInfo | null {
    const asked = this.getAsked(request);
    return asked ? this.localStorage.getLsConfigInfo(asked.projectCode, asked.tag) : null;
  }

  private getAsked(request: InfoRequest): { projectCode: string; tag: string } | undefined {
    return request.mode === 'prod'
      ? { projectCode: request.projectCode, tag: request.tag || this.getDefaultTag() }
      : undefined;
  }

  private requestInfo(request: InfoRequest): Observable<ConfigInfo> {
    const { projectCode } = request;
    switch (request.mode) {
      case 'prod': {
        const appVersion = Config.IS_WEB ? 1 : this.nsDependencies.getAppVersion();
        return this.server.getInfoOfTag(
          projectCode,
          request.tag || this.getDefaultTag(),
          appVersion,
        );
      }
      case 'config':
        return this.requestBranchInfo(projectCode, request.branchName);
      case 'live':
        return this.server
          .getInfoOfLiveSlot(projectCode, request.liveCode)
          .pipe(tryAgainUnlessRefused());
      case 'commit-reload':
        return this.requestBranchInfo(
          projectCode,
          this.localStorage.getCurrentGitBranch(projectCode),
        ).pipe(map((info) => ({ ...info, configCommitId: request.commitId })));
    }
  }

  private requestBranchInfo(projectCode: string, branch: string): Observable<ConfigInfo> {
    return this.server.getInfoOfBranch(projectCode, branch).pipe(
      catchError((failure: unknown) => {
        if (!isBranchMissing(failure)) {
          return throwError(() => failure);
        }
        console.log(`branch ${branch} does not exist, switch to master`);
        this.localStorage.saveCurrentGitBranch(projectCode, 'master');
        StaticOnlineConfig.currentGitBranch = 'master';
        return this.server.getInfoOfBranch(projectCode, 'master');
      }),
    );
  }

  private download(info: ConfigInfo): Observable<ConfigVersion> {
    return this.requestVersion(info).pipe(
      map((version) => {
        if (!version?.configRaw) {
          throw version ? new DamagedAnswer() : new Error('the answer holds no configuration');
        }
        if (Object.keys(version.configRaw).length === 0) {
          console.log('configRaw is empty (probably first project loading ');
          version.configRaw = createEmptyConfiguration();
        }
        fetchKindsOfStart(version.configRaw);
        return version;
      }),
    );
  }

  private requestVersion(info: ConfigInfo): Observable<ConfigVersion> {
    const { projectCode, name, configCommitId, lastLiveId } = info;
    if (lastLiveId) {
      return this.server.getVersionOfLiveSlot(projectCode, StaticOnlineConfig.liveCode).pipe(
        tryAgainUnlessRefused(),
        map((live) => ({ ...live, tag: '', name, configCommitId: '' })),
      );
    }
    if (!configCommitId) {
      console.log('Error, no configCommitId defined', info);
      return throwError(() => new Error('no configCommitId defined'));
    }
    return this.server
      .getVersion(projectCode, configCommitId)
      .pipe(
        tap({ error: (failure) => console.error('Error during getting config from web', failure) }),
      );
  }

  /**
   * Fails when a version could not start, since its settings can't be decoded, for example. Where there is one before,
   * it stays, also in place of one whose first page is missing. A designer has to see such faults instead.
   */
  private refuseBroken(version: ConfigVersion, hasOlder: boolean): void {
    if (EnvironmentLoader.env.configDisplay && hasSettings(version)) {
      return;
    }
    try {
      if (!canStart(version) || (hasOlder && lacksFirstPage(version))) {
        throw new DamagedAnswer('It has no settings, no pages, or not the first one');
      }
      StaticDecoder.configDecodeRec(version.configRaw.globalConfig, false);
    } catch (failure) {
      console.error('The published version cannot be read', failure);
      throw new DamagedAnswer(String(failure));
    }
  }

  /** What a downloaded version needs before it runs. */
  private complete(version: ConfigVersion, { lastLiveId }: ConfigInfo): Observable<ConfigVersion> {
    return this.withEdits(version, lastLiveId).pipe(
      switchMap((complete) => this.assets.fetchForLoad(complete)),
    );
  }

  private getCachedConfig(info: ConfigInfo, failure?: unknown): Observable<ConfigVersion> {
    const { projectCode, tag, configCommitId, lastLiveId } = info;
    const version = this.localStorage.getLsConfig(projectCode, tag);
    if (!version || (tag === EDITED_TAG && version.configCommitId !== configCommitId)) {
      console.log(
        `Config for projectCode ${projectCode} and tag ${tag} is not defined in local storage`,
      );
      return failLoading('Error in getting last config', failure);
    }
    return this.withEdits(version, lastLiveId);
  }

  /** The live slot holds the designer's edits already, and a commit is shown as it was. */
  private withEdits(version: ConfigVersion, lastLiveId?: string): Observable<ConfigVersion> {
    return lastLiveId || StaticOnlineConfig.currentGitCommit
      ? of(version)
      : this.applyNotPushedCommits(version);
  }
}

/** No stored version helps when the live slot does not answer, and the server may only have stumbled. */
function tryAgainUnlessRefused<Value>(): MonoTypeOperatorFunction<Value> {
  const delay = (failure: unknown): Observable<unknown> =>
    failure instanceof HttpErrorResponse && failure.status === 404
      ? throwError(() => failure)
      : timer(TIMERS.liveRetry);
  return retry({ count: 2, delay });
}

/** The server has answered, but not with what was asked for. */
class DamagedAnswer extends Error {}

/** An answer may be cut short, or come from somebody else than the server. */
function requireInfo(info: ConfigInfo | null, known: ConfigInfo | null): ConfigInfo {
  if (!info?.projectCode || (known && info.projectCode !== known.projectCode)) {
    throw info ? new DamagedAnswer() : new Error('the answer holds no configuration information');
  }
  return info;
}

function canStart(version: ConfigVersion): boolean {
  const { pages } = version.configRaw;
  return hasSettings(version) && pages?.length > 0 && pages.every((page) => !!page?.object);
}

function hasSettings({ configRaw }: ConfigVersion): boolean {
  return !!configRaw.globalConfig?.object;
}

function lacksFirstPage({ configRaw: { globalConfig, pages } }: ConfigVersion): boolean {
  const { launchPage, launchPageEvalute } = globalConfig.object;
  return (
    !!launchPage &&
    launchPageEvalute !== true &&
    !pages.some(({ object }) => object.route === launchPage)
  );
}

function isBranchMissing(failure: unknown): boolean {
  return readRefusal(failure)?.errorCode === 'BranchDoesNotExistException';
}

/** What the server says to whoever tries his project out, such as the tag that nobody has made yet. */
function getFault(failure: unknown): ReturnType<typeof readRefusal> {
  return EnvironmentLoader.env.production ? null : readRefusal(failure);
}

function readRefusal(failure: unknown): { errorCode?: string; message?: string } | null {
  return failure instanceof HttpErrorResponse
    ? (failure.error as { errorCode?: string; message?: string } | null)
    : null;
}

function failLoading(text: string, failure: unknown): Observable<never> {
  const fault =
    failure instanceof DamagedAnswer ? 'configuration_damaged' : getFault(failure)?.message;
  const description = (failure as Partial<Error> | undefined)?.message ?? failure;
  // Of a good answer, only a part has arrived: Firefox takes a compressed one that breaks off for whole.
  const hasAnswered = failure instanceof HttpErrorResponse && failure.status >= 300;
  return throwError(() =>
    fault
      ? new ConfigLoadingError(fault, 'UNREADABLE_PROJECT')
      : new ConfigLoadingError(
          `${text} ${description}`,
          hasAnswered ? 'FIRST_LOAD_KO_NO_UNKNOW' : 'FIRST_LOAD_KO_NO_INTERNET_CONNECTION',
        ),
  );
}
