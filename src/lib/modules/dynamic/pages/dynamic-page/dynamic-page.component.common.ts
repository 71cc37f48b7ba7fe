import { Directive, inject } from '@angular/core';
import type { OnDestroy, OnInit } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { Subscription, catchError, distinctUntilChanged, filter, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { LoginTestService } from '#lib/authentication/login-test.service';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { ConfigTranslationService } from '#lib/config-management/loading/appearance/config-translation.service';
import { decodePage } from '#lib/config-management/model/decoder/decode-page';
import { loadKinds } from '#lib/config-management/model/decoder/load-kinds';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { WaitingStateService } from '#lib/config-management/loading/waiting-state.service';
import { fetchOtherKinds, noteKindsOfStart } from '#lib/config-management/loading/kinds-in-advance';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { noteStartLanguage } from '#lib/config-management/loading/settings/start-language';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import type { StoredPage } from '#lib/documents/config-document';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { redirectToPage } from '#lib/dynamic/navigation/page-address';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { whenIdle } from '#lib/shared/utils/when-idle';
import { LogWriter } from '#variant/shared/log/log-writer';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { keepFocus } from './keep-focus';
import { getPageNotice } from './page-notice';

/** Forces the next navigation to load a page that is shown already. */
const FORCE_RELOAD = 'force_reload';
/** The only page of a project that has no configuration yet. */
const EMPTY_PROJECT_PAGE = 'tmp';

/** One look ahead is enough for a project, whatever page is opened first. */
let preparedProject: string | null = null;

/** Shows the configured page that the address names, to those who may see it. */
@Directive()
export abstract class DynamicPageCommonComponent implements OnInit, OnDestroy {
  currentRoute = '';
  page?: PageBaseDefinition;
  pageData!: PageData;
  backgroundImageUrl = '';
  /** On a phone without a back button of its own: whether the page offers one. */
  backButtoniOS = false;
  /** The route that leads nowhere, while no page is on the screen. */
  brokenRoute = '';

  protected readonly router = inject(Router);
  protected readonly transferService = inject(TransferService);
  protected readonly backButtonService = inject(BackButtonService);
  private readonly route = inject(ActivatedRoute);
  private readonly translateService = inject(TranslateService);
  private readonly fileManagerService = inject(FileManagerService);
  private readonly loginTestService = inject(LoginTestService);
  private readonly waitingState = inject(WaitingStateService);
  private readonly configsManagerService = inject(ConfigsManagerService);
  private readonly configLocalStorageService = inject(ConfigLocalStorageService);
  private readonly configParametersService = inject(ConfigParametersService);
  private readonly translations = inject(ConfigTranslationService);

  private routeSubscription = Subscription.EMPTY;
  // Answers for a page that was left since must not replace the page shown.
  private loginTest = Subscription.EMPTY;
  private opening = Subscription.EMPTY;
  private backgroundRequest = Subscription.EMPTY;

  constructor() {
    keepFocus();
  }

  ngOnInit(): void {
    if (!StaticConfig.config.configVersion?.configRaw) {
      console.log('config not loaded, navigate to loading-page');
      void this.router.navigate(['main', 'loading-page'], { replaceUrl: true });
      return;
    }
    this.routeSubscription = this.route.params.subscribe(({ id }) => {
      if (id !== EMPTY_PROJECT_PAGE) {
        this.currentRoute = id as string;
        this.loadPageWithLoginProtection();
      }
    });
  }

  ngOnDestroy(): void {
    this.routeSubscription.unsubscribe();
    this.loginTest.unsubscribe();
    this.opening.unsubscribe();
    this.backgroundRequest.unsubscribe();
  }

  loadPageWithLoginProtection(): void {
    this.loginTest.unsubscribe();
    if (this.currentRoute === FORCE_RELOAD) {
      return;
    }
    const storedPage = this.findPage(StaticConfig.pagesRow, this.currentRoute);
    if (!storedPage) {
      this.reportMissingPage();
    } else if (this.loginTestService.isProtected(storedPage)) {
      // Another user leaves the page as it is, and what was typed there, while the test passes.
      this.loginTest = this.loginTestService
        .run()
        .pipe(distinctUntilChanged((before, now) => Boolean(before) === Boolean(now)))
        .subscribe((signedIn) => this.loadPageOrLogin(storedPage, signedIn));
    } else {
      this.loadPage(storedPage);
    }
  }

  /** Any value but false, nothing, an empty text and zero counts as signed in. */
  loadPageOrLogin(storedPage: StoredPage, signedIn: unknown): void {
    this.waitingState.meet(Boolean(signedIn));
    const isCheckOff = Config.IS_WEB && this.configParametersService.isLoginCheckDisabled();
    if (isCheckOff || signedIn) {
      this.loadPage(storedPage);
      return;
    }
    const { loginPage } = StaticConfig.globalConfigDecoded;
    console.warn(`not logged in, redirect to login page : ${loginPage}`);
    void redirectToPage(this.router, loginPage);
  }

  /** Opens the page when its kinds are there, which is at once unless one has never been shown. */
  loadPage(storedPage: StoredPage): void {
    this.opening.unsubscribe();
    this.opening = loadKinds(storedPage)
      .pipe(switchMap(() => this.decode(storedPage)))
      .subscribe((page) => this.showPage(storedPage, page));
  }

  private showPage(storedPage: StoredPage, page: PageBaseDefinition): void {
    StaticConfig.currentPage.next(page);
    this.page = page;
    this.manageBackgroundImage(page);
    this.pageData = this.takePageData();
    StaticConfig.currentState.next(this.pageData as CurrentState);
    this.configsManagerService.saveCurrentAppStateInStore(this.pageData);
    LogWriter.writeLog(
      'PageChange',
      `Change page to ${storedPage.object.route}`,
      toLogText(this.pageData),
    );
    if (preparedProject !== StaticConfig.configCode) {
      // Before that, the page is painted.
      whenIdle(() => this.prepareProject(storedPage));
    }
    if (Config.IS_MOBILE_NATIVE) {
      this.backButtoniOS = this.backButtonService.checkNavigateBack();
    }
  }

  private prepareProject(firstPage: StoredPage): void {
    const projectCode = StaticConfig.config.configVersion?.projectCode;
    // Another load may have begun meanwhile.
    if (!projectCode || projectCode === preparedProject) {
      return;
    }
    if (!preparedProject) {
      noteKindsOfStart(firstPage);
    }
    preparedProject = projectCode;
    noteStartLanguage(this.translateService.getCurrentLang() ?? '');
    fetchOtherKinds();
    this.translations.fetchOtherLanguages();
  }

  findPage(pages: StoredPage[], route: string): StoredPage | undefined {
    return pages.find((page) => page.object.route === route);
  }

  manageBackgroundImage({ backgroundImage }: PageBaseDefinition): void {
    this.backgroundRequest.unsubscribe();
    if (backgroundImage?.asset && !backgroundImage.path) {
      this.manageAssetBackgroundImage(backgroundImage.asset);
    } else {
      this.backgroundImageUrl = backgroundImage?.path ?? '';
    }
  }

  manageAssetBackgroundImage(assetName: string): void {
    this.backgroundRequest = this.fileManagerService
      .getAssetPathForBackgroundImage(assetName)
      .pipe(filter(Boolean))
      .subscribe((image) => (this.backgroundImageUrl = image));
  }

  private reportMissingPage(): void {
    const text = getPageNotice('missing', this.currentRoute, this.translateService);
    const routes = StaticConfig.pagesRow.map(({ object }) => object.route);
    console.error(`page ${this.currentRoute} does not exist in pages`, routes);
    // What was prepared for it is not for the next page.
    this.transferService.getPageData();
    if (!this.page) {
      // Nothing else is on the screen once the toast is gone.
      this.brokenRoute = this.currentRoute;
    }
    StaticDecoder.createClass<Action>('DisplayToast', { text })
      .execute(new ActionsReport(), {})
      .subscribe();
  }

  private decode(storedPage: StoredPage): Observable<PageBaseDefinition> {
    return decodePage(storedPage).pipe(
      catchError((error: unknown) => {
        console.error(`page ${storedPage.object.route} cannot be decoded`, error);
        // A page of no type in its place keeps the way back open.
        const { id, route } = storedPage.object;
        return of(StaticDecoder.createClass<PageBaseDefinition>('PageBasic', { id, route }));
      }),
    );
  }

  /** The data that the previous page handed over, or that of the state to restore. */
  private takePageData(): PageData {
    if (this.configLocalStorageService.restoreFromCurrentStatePossible()) {
      const { pageData } = this.configLocalStorageService.getSavedState();
      this.configLocalStorageService.nextLoadingRestoreFromCurrentState(false);
      // Somebody may have gone on to another page before this one was there again.
      if (pageData?.currentRoute === this.currentRoute) {
        this.backButtonService.setPageData(pageData as PageData);
        return pageData as PageData;
      }
    }
    const pageData = this.transferService.getPageData() as PageData;
    this.backButtonService.saveInNavigationHistory(this.currentRoute, pageData);
    pageData.currentRoute = this.currentRoute;
    pageData.flowData = this.transferService.getFlowData();
    this.backButtonService.setPageData(pageData);
    return pageData;
  }
}

/** The log leaves the device, so what looks like a secret stays out of it. */
function toLogText(pageData: PageData): string {
  try {
    return JSON.stringify(pageData, (key, value: unknown) =>
      /passw|mot_?de_?passe|secret|token/i.test(key) || TypedSecrets.isSecret(key, value)
        ? '***'
        : value,
    );
  } catch {
    return 'no possible to stringify';
  }
}
