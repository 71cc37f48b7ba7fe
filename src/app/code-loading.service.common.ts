import { Location } from '@angular/common';
import { HttpClient } from '@angular/common/http';
import { inject } from '@angular/core';
import type { Type } from '@angular/core';
import { Router } from '@angular/router';
import type { Params } from '@angular/router';
import { catchError, defer, map, of, switchMap, tap, throwError, timeout } from 'rxjs';
import type { Observable } from 'rxjs';
import { waitLess } from '#lib/actions/framework/http/receive';
import type { CodeVersionRecord } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { environment } from '../environments/environment';
import { PlayerLibrary } from './packages/player-library';
import { StaticLoadingError } from './static-loading-error';
import { Utils } from './utils';

const NOT_COMPATIBLE =
  'App version not compatible with this projet. Please upgrade the app by installing the last release from store.';

/** Decides at start, and whenever the application asks for a reload, which player library runs. */
export abstract class CodeLoadingCommonService {
  protected readonly router = inject(Router);
  protected readonly http = inject(HttpClient);
  private readonly location = inject(Location);

  /** Starts the library that the application carries, or the code package that the project needs. */
  manageFirstLoad(): void {
    if (!Utils.runsPackages(Utils.getCodeLoadingMode())) {
      this.removeUniveralRoute();
      this.openLibrary();
      return;
    }
    PlayerLibrary.prepare();
    // The address of a page would start the library before it is known which one.
    this.location.replaceState('/app-init/no');
    const { code, tag } = Utils.getProjectToLoad();
    this.getCodeVersion(code, tag)
      .pipe(
        switchMap((version) => {
          this.removeUniveralRoute();
          return this.prepareReload(version);
        }),
        catchError((failure: unknown) => this.keepLastPackage(failure)),
      )
      .subscribe({
        next: () => this.openLibrary(),
        error: (failure: unknown) => this.showFailure(failure),
      });
  }

  /** Acts on the parameters of the init screen: "reload" makes sure that the right library runs. */
  routeCalled(parameters: Params): void {
    if (parameters.type !== 'reload') {
      return;
    }
    const { code, tag } = Utils.getProjectToLoad();
    this.getCodeVersion(code, tag).subscribe({
      next: (version) => this.reload(version),
      error: (error: unknown) => {
        this.addLog(`error in getCodeVersion ${error}`);
        StaticLoadingError.errorSubj.next(error);
      },
    });
  }

  /** Emits the code version that the project needs, from the server or else from the settings. */
  getCodeVersion(code: string | undefined, tag = ''): Observable<CodeVersionRecord> {
    if (!code) {
      return throwError(() => new Error('projectCode should be defined'));
    }
    return this.getCodeVersionFromWeb(code, tag).pipe(
      catchError(() => this.getCodeVersionFromLocalStorage(code, tag)),
    );
  }

  getCodeVersionFromWeb(code: string, tag: string): Observable<CodeVersionRecord> {
    const path = `/config/${encodeURIComponent(code)}/get-js-code-version/${encodeURIComponent(tag)}`;
    const url = `${environment.configUrl}${path}`;
    return this.http
      .get<CodeVersionRecord>(url, { params: { appVersion: this.getAppVersion() } })
      .pipe(
        Utils.hasCodeVersion(code, tag)
          ? waitLess((late) => this.prepareReload(late).subscribe({ error: () => undefined }))
          : timeout(TIMERS.longestSilence),
        map((version) => ({
          versionCodeId: version.versionCodeId,
          versionCodeName: version.versionCodeName,
          androidFile: version.androidFile,
          iosFile: version.iosFile,
          webFileConfig: version.webFileConfig,
          webFileNoConfig: version.webFileNoConfig,
        })),
        tap({ error: () => console.log(`error during getting jsCodeVersion ${url}`) }),
      );
  }

  getCodeVersionFromLocalStorage(code: string, tag: string): Observable<CodeVersionRecord> {
    return defer(() => of(Utils.getNeededJsCodeVersionForProjectCode(code, tag))).pipe(
      tap((version) => console.log('codeVersion from local storage', version)),
    );
  }

  /** The version of the library that runs. */
  getCurrentJsCodeVersion(): string {
    const { StaticConfig } = PlayerLibrary.getModule(this.getStaticConfigPath());
    return (StaticConfig as { jsCodeVersionId: string }).jsCodeVersionId;
  }

  /** The root module of the library that the code loading mode asks for. */
  async loadBaseModule(): Promise<Type<unknown>> {
    await PlayerLibrary.load();
    return PlayerLibrary.getModule(this.getBaseModulePath()).BaseModule as Type<unknown>;
  }

  abstract getAppVersion(): string;

  /** The name of the module that holds the configuration state. */
  abstract getStaticConfigPath(): string;

  /** The name of the library's root module. */
  abstract getBaseModulePath(): string;

  /** Runs before the first load opens the library. */
  abstract removeUniveralRoute(): void;

  /** Makes sure that the phone has the package, and records it as the one to run. Emits once. */
  abstract prepareReload(version: CodeVersionRecord): Observable<void>;

  /** Emits once the package that ran last can run again; fails with the given failure when there is none. */
  abstract keepLastPackage(failure: unknown): Observable<void>;

  /** Tells the user why the package that the project needs does not run. */
  abstract tellWhyLastRuns(failure: unknown): void;

  /** Destroys the shell's root module and builds it again in the same document. */
  abstract restart(): void;

  protected addLog(text: string): void {
    if (StaticLoadingError.onDeviceDebug) {
      StaticLoadingError.addLog(text);
    }
  }

  private reload(version: CodeVersionRecord): void {
    const mode = Utils.getCodeLoadingMode();
    const running = this.getCurrentJsCodeVersion();
    const needed = String(version.versionCodeId);
    this.addLog(`getting current js code version ok ${running} ${needed}`);
    if (mode !== 'webLoading') {
      console.log(`mode is ${mode}`);
      // This mode runs another library than the one that the project needs, and can do without it.
      this.prepareReload(version).subscribe({
        next: () => this.restart(),
        error: () => this.restart(),
      });
    } else if (running === needed) {
      console.log(`same code version (${running}), no need to reload`);
      this.openLibrary();
    } else {
      console.log(`different code version, reload ${running} -> ${needed}`);
      this.prepareReload(version).subscribe({
        next: () => this.restart(),
        error: (failure: unknown) => {
          this.tellWhyLastRuns(failure);
          this.openLibrary();
        },
      });
    }
  }

  private openLibrary(): void {
    this.router.navigate(['main', 'loading-page']).catch((error: unknown) => {
      console.error('error during loading main/loading-page', error);
      this.addLog(`routing navigation error ${error}`);
      this.showFailure(Utils.runsPackages(Utils.getCodeLoadingMode()) ? NOT_COMPATIBLE : error);
    });
  }

  private showFailure(failure: unknown): void {
    // The failure needs a screen to stand on.
    void this.router
      .navigate(['app-init', 'no'])
      .then(() => StaticLoadingError.errorSubj.next(failure));
  }
}
