import { HttpClient } from '@angular/common/http';
import { inject } from '@angular/core';
import { Params, Router } from '@angular/router';
import { type Observable, catchError, defer, map, of, tap, throwError } from 'rxjs';
import type { CodeVersionRecord } from '#lib/documents/config-document';
import { environment } from '../environments/environment';
import { StaticLoadingError } from './static-loading-error';
import { Utils } from './utils';

/** Decides at start, and whenever the application asks for a reload, how the player library starts. */
export abstract class CodeLoadingCommonService {
  protected readonly router = inject(Router);
  private readonly http = inject(HttpClient);

  /** Starts the library that the application carries. */
  manageFirstLoad(): void {
    this.router.navigate(['main', 'loading-page']).catch((error: unknown) => {
      console.error('error during loading main/loading-page', error);
      // The failure needs a screen to stand on.
      void this.router
        .navigate(['app-init', 'no'])
        .then(() => StaticLoadingError.errorSubj.next(error));
    });
  }

  /** Acts on the parameters of the init screen: "reload" looks the code version up and restarts. */
  routeCalled(parameters: Params): void {
    if (parameters['type'] !== 'reload') {
      return;
    }
    const { code, tag } = Utils.getProjectToLoad();
    this.getCodeVersion(code, tag).subscribe({
      next: () => {
        console.log(`mode is ${Utils.getCodeLoadingMode()}`);
        this.restart();
      },
      error: (error: unknown) => {
        this.addLog(`error in getCodeVersion ${error}`);
        StaticLoadingError.errorSubj.next(error);
      },
    });
  }

  /** Emits the code version that the project needs, from the server or else from the settings. */
  getCodeVersion(code: string | undefined, tag: string | undefined): Observable<CodeVersionRecord> {
    if (!code) {
      return throwError(() => new Error('projectCode should be defined'));
    }
    return this.getCodeVersionFromWeb(code, tag ?? '').pipe(
      catchError(() => this.getCodeVersionFromLocalStorage(code, tag ?? '')),
    );
  }

  getCodeVersionFromWeb(code: string, tag: string): Observable<CodeVersionRecord> {
    const path = `/config/${encodeURIComponent(code)}/get-js-code-version/${encodeURIComponent(tag)}`;
    const url = `${environment.configUrl}${path}`;
    return this.http
      .get<CodeVersionRecord>(url, { params: { appVersion: this.getAppVersion() } })
      .pipe(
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
      tap({
        next: (version) => console.log('codeVersion from local storage', version),
        error: (error: unknown) => StaticLoadingError.errorSubj.next(error),
      }),
    );
  }

  abstract getAppVersion(): string;

  /** Destroys the shell's root module and builds it again in the same document. */
  abstract restart(): void;

  protected addLog(text: string): void {
    if (StaticLoadingError.onDeviceDebug) {
      StaticLoadingError.addLog(text);
    }
  }
}
