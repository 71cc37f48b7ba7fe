/*
 * Gets the code package of a version onto the phone, records what the next start runs, and
 * rebuilds the shell on request. The outcome of prepareReload is a path, or CARRIED_LIBRARY,
 * stored through Utils.setJSCodeUrl; PlayerLibrary reads that setting later, and no package code
 * is run here. Failures travel as PackageFailure, whose text becomes the toast, and
 * keepLastPackage decides whether a failure may be passed over.
 */
import { HttpRequest } from '@angular/common/http';
import { Injectable, InjectionToken, inject } from '@angular/core';
import type { NgModuleRef } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { defer, firstValueFrom, identity, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { receive, waitLess } from '#lib/actions/framework/http/receive';
import type { CodeVersionRecord } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import { environment } from '../environments/environment';
import { versionCode } from '../environments/version-code';
import { CodeLoadingCommonService } from './code-loading.service.common';
import { PackageFailure } from './packages/package-failure';
import { PackageFiles } from './packages/package-files';
import { CARRIED_LIBRARY, PlayerLibrary } from './packages/player-library';
import { Utils } from './utils';

/** Builds the shell's root module in the document. */
export const BUILD_SHELL = new InjectionToken<() => Promise<unknown>>('BUILD_SHELL');

/** Starts the player library on the phone. */
@Injectable()
export class CodeLoadingService extends CodeLoadingCommonService {
  /** The running root module of the shell, which a restart destroys. */
  static lastBootstrappedModule: NgModuleRef<unknown> | null = null;

  private readonly buildShell = inject(BUILD_SHELL);
  private readonly translate = inject(TranslateService);

  override getAppVersion(): string {
    return String(versionCode);
  }

  override getStaticConfigPath(): string {
    return 'config-management/state/static-config';
  }

  override getBaseModulePath(): string {
    return 'base/base.module';
  }

  override removeUniveralRoute(): void {}

  override prepareReload(version: CodeVersionRecord): Observable<void> {
    // Nothing starts before a subscription, and each subscription runs the preparation again. The
    // tap only logs: the error still reaches the subscriber.
    return defer(() => this.preparePackage(version)).pipe(
      tap({ error: (error: unknown) => this.addLog(`error in getting js ${error}`) }),
    );
  }

  override keepLastPackage(failure: unknown): Observable<void> {
    return defer(async () => {
      // With a runnable library the failure turns into a normal completion and a toast; without
      // one the caller gets the very same failure back.
      if (!(await PlayerLibrary.canRun())) {
        throw failure;
      }
      this.tellWhyLastRuns(failure);
    });
  }

  override tellWhyLastRuns(failure: unknown): void {
    if (failure instanceof PackageFailure) {
      console.error('The code package that the project needs cannot run', failure);
      this.translate
        .get(failure.text)
        .subscribe((text: string) => platform.device.showToast(text, TIMERS.codePackageToast));
    }
  }

  override restart(): void {
    // The new root module must not find the address that asked for this restart.
    void this.router.navigate(['app-init', 'no']).finally(() => {
      // Runs even if the navigation fails. The old module goes before the new one is built, and
      // the optional call covers a start that recorded none.
      CodeLoadingService.lastBootstrappedModule?.destroy();
      this.buildShell().catch((error: Error) => console.error(error.message, error.stack));
    });
  }

  /** The text of a package at its address, which may be relative to that of the configuration server. */
  getJSContentFromUrl(url: string): Observable<string> {
    // The slash keeps the last segment of the base: with a base ending in "cfg", "a.js" resolves
    // to "cfg/a.js" rather than replacing "cfg". An absolute url ignores the base.
    return receive(
      this.http,
      new HttpRequest('GET', new URL(url, `${environment.configUrl}/`).href, {
        responseType: 'text',
      }),
    );
  }

  private async preparePackage(version: CodeVersionRecord): Promise<void> {
    const path = PackageFiles.getPath(String(version.versionCodeId));
    // The check reads the file and verifies its signature, so a damaged package counts as absent
    // and is downloaded again.
    if (!(await PackageFiles.has(path))) {
      const isAndroid = platform.device.description.os === 'Android';
      const address = isAndroid ? version.androidFile : version.iosFile;
      if (!address) {
        // Nobody published a package: the project needs the library that applications carry.
        Utils.setJSCodeUrl(CARRIED_LIBRARY);
        return;
      }
      this.addLog(`download code from ${address} and store on path ${path}`);
      // While another library can run, a text that comes late is only stored, not recorded as the
      // one to run; a later call for this version finds it there. Without such a library the
      // request stays as it is.
      const download = this.getJSContentFromUrl(address).pipe(
        (await PlayerLibrary.canRun())
          ? waitLess((late) => void PackageFiles.write(path, late).catch(console.error))
          : identity,
      );
      // Covers the download alone, so that a package which write turns down keeps its own text,
      // "code_package_refused".
      const text = await firstValueFrom(download).catch((failure) => {
        throw new PackageFailure('code_package_lost', failure);
      });
      await PackageFiles.write(path, text);
    }
    // Comes last, so a failed download or a refused package leaves the earlier path in the
    // settings.
    Utils.setJSCodeUrl(path);
  }
}
