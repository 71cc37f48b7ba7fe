/*
 * Loads a project's configuration as one observable chain, installs it in StaticConfig, and brings
 * back the page, data and database that a reload would lose. A load turns the recorded redirection
 * into a request, fetches the information and then the version, decodes it, restores saved state
 * and announces 'configLoaded' last. In the other direction, a snapshot is saved while pages are
 * in use, and a reload records in the next-loading instructions what the following load should
 * restore. That load may run in a new instance, so nothing it needs may be kept only in a field
 * here.
 */
import { inject, Injectable } from '@angular/core';
import {
  BehaviorSubject,
  catchError,
  defaultIfEmpty,
  defer,
  from,
  map,
  of,
  switchMap,
  take,
  tap,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { LoginTestService } from '#lib/authentication/login-test.service';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { ConfigStyleService } from '#lib/config-management/loading/appearance/config-style.service';
import { ConfigTranslationService } from '#lib/config-management/loading/appearance/config-translation.service';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { SavedState } from '#lib/config-management/loading/settings/loading-settings';
import {
  changeNextLoading,
  readNextLoading,
} from '#lib/config-management/loading/settings/next-loading';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  ConfigLoadingState,
  CurrentState,
  SpecialPage,
} from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import {
  fetchExpressionLibraries,
  lacksLibraries,
} from '#lib/dynamic/expressions/expression-libraries';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { readInstallation } from '#lib/shared/environment/installation';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { ConfigLiveService } from '#variant/config-management/loading/config-live.service';
import { DeviceLogUploadService } from '#variant/config-management/loading/device-log-upload.service';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { debugConfigLoading, LogWriter } from '#variant/shared/log/log-writer';
import { ConfigAccessorService } from './config-accessor.service';
import type { InfoRequest } from './config-accessor.service';
import { ConfigReloadService } from './config-reload.service';
import type { ReloadScenario } from './config-reload.service';
import { WaitingStateService } from './waiting-state.service';

/** Loads the project's configuration, and carries the state of the application over reloads. */
@Injectable({ providedIn: 'root' })
export class ConfigsManagerService {
  private readonly accessor = inject(ConfigAccessorService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly deviceLog = inject(DeviceLogUploadService);
  private readonly styles = inject(ConfigStyleService);
  private readonly translations = inject(ConfigTranslationService);
  private readonly accessStore = inject(AccessStoreService);
  private readonly updateStore = inject(UpdateStoreService);
  private readonly transfer = inject(TransferService);
  private readonly backButton = inject(BackButtonService);
  private readonly database = inject(DatabaseSQLService);
  private readonly live = inject(ConfigLiveService);
  private readonly reloadService = inject(ConfigReloadService);
  private readonly loginTest = inject(LoginTestService);
  /**
   * Keeps a saved state aside when the login test fails, until somebody signs in.
   */
  private readonly waitingState = inject(WaitingStateService);
  /** Undefined until this application has loaded one. */
  private lastProject?: string | null;

  /**
   * Creates new static subjects, so whoever subscribed to those of an earlier instance hears
   * nothing from this one.
   */
  constructor() {
    StaticOnlineConfig.liveCode = readInstallation().liveCode ?? '';
    StaticConfig.configLoading = new BehaviorSubject<ConfigLoadingState>('no');
    StaticConfig.currentState = new BehaviorSubject<CurrentState>({
      entryData: null,
      currentRoute: '',
      flowData: null,
    });
    StaticConfig.currentPage = new BehaviorSubject<PageBaseDefinition | null>(null);
    StaticConfig.currentPageSpecial = new BehaviorSubject<SpecialPage>(null);
  }

  /** Emits the loaded version once, or fails with what stopped the load. */
  loadConfigs(): Observable<ConfigVersion> {
    trace('loadConfigs - start');
    // Deferring makes each subscription a load of its own that reads the instructions at that
    // moment, and turns an exception thrown in here into a failure of the observable.
    return defer(() => {
      this.deviceLog.upload();
      trace('loadConfigs - after synchronizeLogs');
      trace('loadConfigsFromWebOrLocal - start');
      // With keepsVersion the version in memory is used without any request, yet it still passes
      // through installing and restoring like a fetched one.
      const { configVersion } = StaticConfig.config;
      return configVersion && readNextLoading()?.keepsVersion
        ? of(configVersion)
        : this.getVersion();
    }).pipe(
      switchMap((version) =>
        // A value of the tag may be a part of an expression.
        lacksLibraries([version.configRaw, StaticConfig.config.globalValues])
          ? from(fetchExpressionLibraries()).pipe(map(() => version))
          : of(version),
      ),
      tap((version) => {
        trace('loadConfigsFromWebOrLocal - after getConfigAndStore');
        trace('loadConfigs - after getting config');
        // Comes after the libraries have been fetched and before the state is restored, because
        // restoring runs the login test and looks at the pages of the new project.
        this.install(version);
        trace('loadConfigs - after writeStaticData');
      }),
      switchMap((version) => this.restoreAfterReload().pipe(map(() => version))),
      tap(() => {
        // Sent last, so that whoever waits for it finds both the configuration and the shared
        // data. A load that fails earlier never gets here.
        StaticConfig.configLoading.next('configLoaded');
        this.live.launchAutoRelaod();
        trace('loadConfigs - end');
      }),
    );
  }

  /** Saves what a reload puts back: the page that just opened, and all that pages share. Never fails. */
  saveCurrentAppStateInStore(pageData: Partial<PageData>): void {
    // In a browser with configDisplay off, the default project returns early and the state of the
    // project before it stays saved; with configDisplay on, it is saved like any other.
    const { configDisplay, defaultProjectCode } = EnvironmentLoader.env;
    const isDesigned = Config.IS_WEB && configDisplay;
    // The default project only leads to others, whose state it must not replace.
    if (!isDesigned && StaticConfig.configCode === defaultProjectCode) {
      return;
    }
    // The information may be missing, in which case the project is saved as null.
    const { configInfo } = StaticConfig.config;
    this.localStorage.saveStateSoon({
      projectCode: configInfo?.projectCode ?? null,
      projectTag: configInfo?.tag ?? null,
      pageData,
      nonPersistedStoreData: this.accessStore.getStoreState(),
      flows: this.transfer.getFlowData(),
      history: this.backButton.getNavigationHistory(),
      databaseName: StaticConfig.currentDbName ?? null,
    });
  }

  /** Puts the saved state back and loads its project again. */
  reloadCurrentAppState(scenario: ReloadScenario): void {
    // Nothing is put back until the open project may be left, since restoring would already
    // overwrite its data.
    this.reloadService.leave(scenario, () => this.restoreAppState(scenario));
  }

  private restoreAppState(scenario: ReloadScenario): void {
    const savedState = this.localStorage.getSavedState();
    // A restart ends a sign-in that the project keeps in memory; the designer has one of his own.
    if (scenario !== 'WebLoadCurrentProject' && !this.localStorage.isStateOfThisRun()) {
      // Nothing is restored yet on this path. The flag travels to the next load, which runs the
      // login test of the project before it touches the shared data.
      changeNextLoading({ asksForUser: true });
      this.reload(scenario, savedState);
      return;
    }
    if (savedState.pageData) {
      StaticConfig.currentState.next(savedState.pageData as CurrentState);
    }
    // Reloading through launchReload clears this history again; restoreAfterReload reads it from
    // the saved state once more if the load returns to the saved page.
    this.backButton.setNavigationHistory(savedState.history ?? []);
    // The reload waits until the database is initialized. If that fails, the failure is logged and
    // no reload begins.
    this.restoreSharedData(savedState).subscribe({
      next: () => this.reload(scenario, savedState),
      error: (failure) => console.error('The saved state could not be put back', failure),
    });
  }

  reload(scenario: ReloadScenario, { projectCode, projectTag }: SavedState): void {
    // Recorded before the launch, because the load that follows may run after a restart and learns
    // only from the instructions that data is to be restored.
    changeNextLoading({ restoreStateData: true });
    if (scenario === 'MobileLiveFullReload') {
      this.live.getConfigInfoAndManageFullReload(projectCode ?? '');
    } else {
      // Throws when the scenario does not fit the platform, for example a web scenario on a phone.
      this.reloadService.launchReload(scenario, projectCode, projectTag);
      if (scenario === 'WebLoadCurrentProject') {
        // The designer goes on with the page that he was editing.
        this.localStorage.nextLoadingRestoreFromCurrentState(true);
      }
    }
  }

  /**
   * Puts back what the reload lost: the way back to earlier pages and, after a restart or another project, the shared
   * data with the database.
   */
  private restoreAfterReload(): Observable<void> {
    // Has to be read before the field is overwritten below. It is undefined on the first load of
    // an instance, which therefore counts as a change of project.
    const { lastProject } = this;
    const { configCode } = StaticConfig;
    this.lastProject = configCode;
    // Without recorded instructions all three flags are undefined, and the load restores nothing.
    const { restoreFromCurrentState, restoreStateData, asksForUser } = readNextLoading() ?? {};
    // Drops a state still held from an earlier load, so that a later sign-in cannot bring back
    // data that no longer belongs here.
    this.waitingState.hold(undefined);
    if (lastProject !== configCode) {
      // A copy of the last project has the same pages and flows, and would take its documents for its own.
      this.backButton.forgetVisits();
      // Going from one project to another without this flag empties the flows. With it, they are
      // about to be replaced by the saved ones.
      if (!restoreStateData) {
        this.transfer.setFlowData({});
      }
    }
    if (!restoreFromCurrentState && !restoreStateData) {
      return of(undefined);
    }
    // Cleared before any step that may fail or return, so these two flags serve a single load. The
    // flag restoreFromCurrentState stays, unless the saved state turns out to be unusable below.
    changeNextLoading({ restoreStateData: false, asksForUser: false });
    const savedState = this.localStorage.getSavedState();
    // Withdrawing the flag keeps the load from returning to a page of the other project.
    if (savedState.projectCode !== configCode) {
      // Its pages and documents mean nothing to this project.
      this.localStorage.nextLoadingRestoreFromCurrentState(false);
      return of(undefined);
    }
    // If no page is protected, there is no user to wait for, and the state is put back at once.
    const hasUsers = StaticConfig.pagesRow.some((page) => this.loginTest.isProtected(page));
    // Only the first answer of the login test counts, and a test that ends without one is taken as
    // not signed in.
    const isSignedIn =
      asksForUser && hasUsers
        ? this.loginTest.run().pipe(take(1), defaultIfEmpty(false))
        : of(true);
    return isSignedIn.pipe(
      switchMap((value) => {
        // The load still succeeds without a user; it merely leaves the saved state with the
        // waiting service and opens no saved page.
        if (!value) {
          this.localStorage.nextLoadingRestoreFromCurrentState(false);
          this.waitingState.hold(savedState);
          return of(undefined);
        }
        // The way back belongs to the saved page. When the launch page opens instead, the history
        // is left out.
        if (restoreFromCurrentState) {
          this.backButton.setNavigationHistory(savedState.history ?? []);
        }
        // If this instance already had the project loaded, its data is still in memory and may be
        // newer than the saved copy, so restoring would undo changes.
        return lastProject === configCode ? of(undefined) : this.restoreSharedData(savedState);
      }),
      catchError((failure: unknown) => {
        // A failed login test or database must not stop the application, so the load goes on
        // without the restored state.
        console.error('The saved state could not be put back', failure);
        return of(undefined);
      }),
    );
  }

  /** Emits once all that the pages of the saved state share is there. */
  private restoreSharedData(savedState: SavedState): Observable<void> {
    // Store and flows are written before the database is opened, so they remain even if opening it
    // fails. Missing parts count as empty.
    const { nonPersistedStoreData, flows, databaseName } = savedState;
    for (const [key, value] of Object.entries(nonPersistedStoreData ?? {})) {
      // The saved keys name their project already.
      this.updateStore.setConfigData(key, value);
    }
    this.transfer.setFlowData(flows ?? {});
    // Without a saved name the current database name is left as it is.
    if (!databaseName) {
      return of(undefined);
    }
    return this.database.initializeDataBase(databaseName).pipe(
      map(() => {
        // Set only after the initialization has succeeded, so the name never points to a database
        // that this step failed to open.
        StaticConfig.currentDbName = databaseName;
      }),
    );
  }

  private getVersion(): Observable<ConfigVersion> {
    // Two requests in sequence: the information names the commit, and the version is fetched for
    // that information.
    return this.accessor.getConfigInfo(this.getInfoRequest(), true).pipe(
      tap((info) => {
        trace('loadConfigsFromWebOrLocal - after getConfigInfo');
        // Has to happen before the version arrives, because the search for libraries and the
        // decoding both use the values of the tag.
        keepInfo(info);
        // Looks up the branch by the project code in the answer, not by the one that was asked
        // for.
        StaticOnlineConfig.currentGitBranch = this.localStorage.getCurrentGitBranch(
          info.projectCode,
        );
      }),
      switchMap((info) => this.accessor.getConfig(info, true)),
    );
  }

  private getInfoRequest(): InfoRequest {
    const redirection = this.localStorage.getReloadMode();
    const { projectCode } = redirection;
    // Also runs for the other types, so that a commit from an earlier load does not linger.
    StaticOnlineConfig.currentGitCommit =
      redirection.type === 'specificCommit' ? redirection.commitId : null;
    switch (redirection.type) {
      case 'specificCommit':
        return { mode: 'commit-reload', projectCode, commitId: redirection.commitId };
      case 'config': {
        // The branch is remembered per project, so the code of the redirection selects it.
        const branchName = this.localStorage.getCurrentGitBranch(projectCode);
        return { mode: 'config', projectCode, branchName };
      }
      case 'prod':
        return { mode: 'prod', projectCode, tag: redirection.tag };
      case 'live':
        return { mode: 'live', projectCode, liveCode: redirection.liveCode };
      default:
        // The types rule this out, but a redirection recorded at run time may hold something else.
        // The cast is needed because no type is left for it here.
        throw new Error(`redirection.type ${(redirection as { type: unknown }).type} not managed`);
    }
  }

  /**
   * Expects the tag's information to be in StaticConfig already, either from keepInfo or from the
   * load whose version is kept.
   */
  private install(version: ConfigVersion): void {
    const { globalConfig, translations, css } = version.configRaw;
    const { config } = StaticConfig;
    config.configVersion = version;
    // The decoder finds the global variables in the first form when it makes the second.
    config.globalConfigEdited = StaticDecoder.configDecodeRec(globalConfig, false);
    config.globalConfigDecoded = StaticDecoder.configDecodeRec(globalConfig, true);
    // A version without texts or styles skips the step, which leaves those of the present
    // configuration untouched.
    if (translations) {
      this.translations.setTranslations(translations);
    }
    if (css) {
      this.styles.createCssStrings(css);
    }
  }
}

function keepInfo(info: ConfigInfo): void {
  const { config } = StaticConfig;
  config.configInfo = info;
  config.code = info.projectCode;
  config.tag = info.tag;
  // Anything but a list, including a missing value, becomes an empty list, so later code can go
  // through it without a check.
  config.globalValues = Array.isArray(info.globalValues) ? info.globalValues : [];
}

function trace(step: string): void {
  // Steps are written only while debugging of the load is switched on, so the calls cost next to
  // nothing otherwise.
  if (debugConfigLoading) {
    LogWriter.writeLog('Info', step);
  }
}
