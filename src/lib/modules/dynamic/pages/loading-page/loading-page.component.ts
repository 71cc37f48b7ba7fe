/*
 * Loads the configuration, runs its launch actions and then leaves for the first page, while the
 * template can show the current step or an error. Each start goes through begin(), which either
 * reuses a configuration that is already loaded or starts load(). The end of a load is not passed
 * on directly: finishLoad() and fail() publish 'fullLoaded' on the shared
 * StaticConfig.configLoading, and the subscription made in begin() answers it with
 * redirectAfterLoading(). A ConfigLoadingError stops there and waits for retry().
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnDestroy, OnInit } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateLoader, TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { TranslationObject } from '@ngx-translate/core';
import {
  BehaviorSubject,
  Subscription,
  catchError,
  filter,
  forkJoin,
  switchMap,
  tap,
  throwError,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { Action } from '#lib/config-forms/definitions/action';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { readNextLoading } from '#lib/config-management/loading/settings/next-loading';
import {
  getDeviceLanguage,
  getStartLanguage,
} from '#lib/config-management/loading/settings/start-language';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type {
  ConfigLoadingState,
  LoadingStep,
} from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { redirectToPage } from '#lib/dynamic/navigation/page-address';
import { Config } from '#lib/shared/config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { ConfigLoadingError } from '#lib/shared/log/config-loading-error';
import { StartScreenComponent } from './start-screen.component';

// The French texts are the keys of their translations.
const STEP_TEXTS: Record<LoadingStep, string> = {
  checkIfNew: 'Vérifie si une nouvelle version de configuration existe...',
  noNew: 'Pas de nouvelle version, utilisation de celle enregistrée',
  dlNew: 'Nouvelle configuration trouvée, téléchargement...',
  executeActions: 'Opérations de lancement...',
  end: '',
};

/** The first screen of the library: loads the configuration, runs its launch operations, opens its first page. */
@Component({
  selector: 'app-loading-page',
  imports: [StartScreenComponent, TranslatePipe],
  templateUrl: './loading-page.component.html',
  host: { '(window:online)': 'retry()' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LoadingPageComponent implements OnInit, OnDestroy {
  readonly isWeb = Config.IS_WEB;
  readonly jsCodeVersion = StaticConfig.jsCodeVersion;
  /** A library that was not packaged has no version to show. */
  readonly isPackaged = !this.jsCodeVersion.startsWith('__');
  eventText = '';
  /** What a phone says meanwhile, in the language in which the application will probably begin. */
  texts?: TranslationObject;
  /** What the user reads after a failure, as a translation key or a text. */
  errorMessage = '';
  /**
   * True only between a failed load of the configuration and the next retry. A failed launch
   * action leaves it false.
   */
  canRetry = false;

  private readonly configsManagerService = inject(ConfigsManagerService);
  private readonly configLocalStorageService = inject(ConfigLocalStorageService);
  private readonly actionService = inject(ActionService);
  private readonly evalService = inject(EvalService);
  private readonly overlayService = inject(OverlayService);
  private readonly translate = inject(TranslateService);
  private readonly textFiles = inject(TranslateLoader);
  private readonly router = inject(Router);
  /**
   * Kept apart from subscriptions, because begin() closes those on each run: in there, the first
   * restart would also end the listening for later ones.
   */
  private readonly restarts = inject(ConfigReloadService).restarts.subscribe(() => this.begin());
  /** Ends with the page, and with it a load that is still under way. */
  private subscriptions = new Subscription();

  ngOnInit(): void {
    this.begin();
  }

  ngOnDestroy(): void {
    this.restarts.unsubscribe();
    this.subscriptions.unsubscribe();
  }

  private begin(): void {
    // A restart may come while a load is under way. Closing the old subscriptions first keeps that
    // load from finishing beside the new one and redirecting a second time.
    this.subscriptions.unsubscribe();
    this.subscriptions = new Subscription();
    const keepsVersion = this.isWeb || readNextLoading()?.keepsVersion;
    // Both conditions are needed: on the first start nothing is loaded yet, so even a browser
    // takes the long way below.
    if (keepsVersion && isFullyLoaded(StaticConfig.configLoading.value)) {
      // Followers of the state see a start and an end here too, although nothing is loaded.
      StaticConfig.configLoading.next('started');
      StaticConfig.configLoading.next('fullReloaded');
      // Called directly, since the subscription that redirects after a load is not made on this
      // path.
      this.redirectAfterLoading();
      return;
    }
    this.overlayService.leaveProject();
    if (!this.isWeb) {
      this.useDeviceLanguage();
    }
    // Must come before startLoad(): it creates the loadingStep subject on the first visit, and
    // load() sends its steps to it.
    this.followLoadingStep();
    this.startLoad();
    // Stays in place after a failure, so retry() only has to start the load again and the redirect
    // still follows.
    this.subscriptions.add(
      StaticConfig.configLoading
        .pipe(filter(isFullyLoaded))
        .subscribe(() => this.redirectAfterLoading()),
    );
  }

  /** Also called when the network is back. */
  retry(): void {
    // The window can come online at any time, also during a load. Clearing the flag before
    // starting makes a second call do nothing until the next failure.
    if (this.canRetry) {
      this.canRetry = false;
      this.errorMessage = '';
      StaticConfig.loadingStep.next('checkIfNew');
      this.startLoad();
    }
  }

  /** Opens the page of the saved state when the reload asked for it, else the launch page. */
  redirectAfterLoading(): void {
    this.configLocalStorageService.applyNextLoad();
    const savedRoute = this.getRouteToRestore();
    // The saved route may name a page that the loaded configuration does not have. In that case
    // the launch page opens instead.
    if (savedRoute && this.pageExist(savedRoute)) {
      void redirectToPage(this.router, savedRoute);
      return;
    }
    const { globalConfigDecoded, globalConfigRaw } = StaticConfig;
    const { launchPageEvalute } = globalConfigRaw.object;
    // The raw value wins; the decoded one serves only when the raw one is empty or absent.
    const launchPage = globalConfigRaw.object.launchPage || globalConfigDecoded.launchPage;
    // Only the boolean true makes the launch page an expression to evaluate. Any other value, even
    // the text 'true', leads to the page being opened by its name as it stands.
    if (launchPageEvalute === true) {
      this.subscriptions.add(
        this.evalService
          .getValue<string>(launchPage)
          .subscribe((route) => void redirectToPage(this.router, route)),
      );
    } else {
      void redirectToPage(this.router, launchPage);
    }
  }

  /**
   * Gives back the key itself while the texts are not loaded, which is the lasting case in a
   * browser, and for a key that has no text. An empty text is kept as it is.
   */
  say(key: string): string {
    return String(this.texts?.[key] ?? key);
  }

  pageExist(route: string): boolean {
    return StaticConfig.pagesRow.some((page) => page.object.route === route);
  }

  private startLoad(): void {
    this.subscriptions.add(
      this.load().subscribe({
        next: (report) => this.finishLoad(report),
        error: (error: unknown) => this.fail(error),
      }),
    );
  }

  private useDeviceLanguage(): void {
    const language = getDeviceLanguage();
    console.log('device language', language);
    this.translate.setFallbackLang('en');
    this.translate.use(language);
    // forkJoin answers once, when both files have been read. The own language is spread last, so
    // it wins key by key and English fills its gaps: { a: 'A', b: 'B' } with { a: 'X' } gives { a:
    // 'X', b: 'B' }.
    this.subscriptions.add(
      forkJoin(
        ['en', getStartLanguage()].map((each) => this.textFiles.getTranslation(each)),
      ).subscribe(([english, own]) => (this.texts = { ...english, ...own })),
    );
  }

  private followLoadingStep(): void {
    // The subject is static and outlives the page. On a later visit it is set back before
    // subscribing, else the new subscriber would first receive the last step of the earlier load.
    if (StaticConfig.loadingStep) {
      StaticConfig.loadingStep.next('checkIfNew');
    } else {
      StaticConfig.loadingStep = new BehaviorSubject<LoadingStep>('checkIfNew');
    }
    this.subscriptions.add(
      StaticConfig.loadingStep.subscribe((step) => (this.eventText = STEP_TEXTS[step] ?? '')),
    );
  }

  /**
   * The place of catchError matters: it stands before the launch actions, so it turns only
   * failures of loadConfigs() into a ConfigLoadingError. An error of the actions passes unchanged,
   * and fail() tells the two cases apart by that type.
   */
  private load(): Observable<ActionsReport> {
    return this.configsManagerService.loadConfigs().pipe(
      catchError((error: unknown) => throwError(() => toLoadingError(error))),
      tap(() => StaticConfig.loadingStep.next('executeActions')),
      switchMap(() => this.runLaunchActions()),
      tap(() => StaticConfig.loadingStep.next('end')),
    );
  }

  private runLaunchActions(): Observable<ActionsReport> {
    // Read only when switchMap calls this method, that is after loadConfigs() has answered.
    const actions = StaticConfig.globalConfigDecoded.actionList.actions as Action[];
    if (actions.length > 0) {
      // The page rests until their database is open.
      setTimeout(writeDate);
    }
    return this.actionService.executeActions(actions);
  }

  private finishLoad({ error }: ActionsReport): void {
    // Actions that failed are logged and do not hold the start back: the state becomes
    // 'fullLoaded' with or without them.
    if (error.length > 0) {
      console.log(
        'Error in global actions executing',
        error.map(({ action, result, resultComplement, errorMessages }) => ({
          actionId: action.id,
          result,
          resultComplement,
          errorMessages,
        })),
      );
    }
    StaticConfig.configLoading.next('fullLoaded');
  }

  private fail(error: unknown): void {
    // Without a configuration there is no page to open, so the state is left alone and the screen
    // stays until a retry or a restart.
    if (error instanceof ConfigLoadingError) {
      this.errorMessage = error.getMessage();
      this.canRetry = true;
      console.error(
        'Error during loading config',
        `${this.errorMessage} ${error.getOriginalMessage()}`,
      );
      return;
    }
    // The application is usable without its launch operations.
    this.errorMessage = String(error);
    console.error('Error during executing global actions', error);
    StaticConfig.configLoading.next('fullLoaded');
  }

  /**
   * Null when restoring is not possible, undefined when the saved state has no page data. The
   * caller treats both as no route.
   */
  private getRouteToRestore(): string | null | undefined {
    return this.configLocalStorageService.restoreFromCurrentStatePossible()
      ? this.configLocalStorageService.getSavedState().pageData?.currentRoute
      : null;
  }
}

/** The first date takes as long as a small page, and many first pages show one. */
function writeDate(): void {
  // The result is dropped on purpose: the call is made for the work that the first formatting
  // causes.
  new Date().toLocaleDateString(undefined, { weekday: 'long', day: 'numeric', month: 'long' });
}

function isFullyLoaded(state: ConfigLoadingState): boolean {
  return state === 'fullLoaded' || state === 'fullReloaded';
}

/**
 * Keeps a ConfigLoadingError as it is and wraps everything else. A thrown text 'timeout' first
 * becomes an Error with that message. The stack is logged here because the new error receives only
 * the message.
 */
function toLoadingError(error: unknown): ConfigLoadingError {
  if (error instanceof ConfigLoadingError) {
    return error;
  }
  const { message, stack } = error instanceof Error ? error : new Error(String(error));
  console.error(message, stack);
  return new ConfigLoadingError(message, 'UNKNOW');
}
