import { Injectable, inject } from '@angular/core';
import type { ViewContainerRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { concatMap, filter, map, of, take, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { tellFailure } from '#lib/actions/framework/tell-failure';
import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import type { Context, FlowData, PageData } from '#lib/config-forms/definitions/context';
import type { BackButtonBehavior } from '#lib/config-forms/definitions/page-base.definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { platform } from '#platform';
import { isPageShown, noteOtherWay, openPageWhenReady } from './page-address';
import { PagePlaceService } from './page-place.service';
import { TransitionManagerService } from './transition-manager.service';
import { UnsavedPageService } from './unsaved-page.service';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    backButtonService: BackButtonService;
  }
}

/** A page that was shown, with the page data that it used. */
export interface HistoryEntry {
  page: string;
  pageData: Partial<PageData>;
}

/** A page as the router showed it. */
interface Visit {
  navigation: string;
  pageData: Partial<PageData>;
  /** What the flows held when the browser went back from here. */
  flows?: FlowData;
}

/** What a back step does. */
export interface BackOptions {
  behavior: BackButtonBehavior;
  /** For "restricPages": the pages to return to, the preferred one first. */
  restricPages?: string[] | null;
  /** For "executeActions". */
  actionList?: Pick<ActionList, 'actions'> | null;
}

const LONGEST_HISTORY = 50;
const FAILURE_LOG = {
  error: (error: unknown) => console.error('error during back nav', error),
};

/** Remembers the pages that were shown and finds the way back. */
@Injectable({ providedIn: 'root' })
export class BackButtonService {
  private readonly actionService = inject(ActionService);
  private readonly evalService = inject(EvalService);
  private readonly pagePlaceService = inject(PagePlaceService);
  private readonly router = inject(Router);
  private readonly transferService = inject(TransferService);
  private readonly transitions = inject(TransitionManagerService);

  readonly unsavedPage = inject(UnsavedPageService);
  /** The newest first. */
  navigationHistory: HistoryEntry[] = [];
  /** The data of the page on screen. */
  pageData?: Partial<PageData>;
  currentVcRef?: ViewContainerRef;

  /** What the router showed, the newest first. A browser returns to any of it, and forward again. */
  private readonly visits: Visit[] = [];
  private navigation = '';

  constructor() {
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationStart),
        takeUntilDestroyed(),
      )
      .subscribe((start) => this.followRouter(start));
  }

  setVcRef(vcRef: ViewContainerRef): void {
    this.currentVcRef = vcRef;
  }

  setPageData(pageData: Partial<PageData>): void {
    this.pageData = pageData;
    this.pagePlaceService.showPage(pageData);
    this.visits.unshift({ navigation: this.navigation, pageData });
    this.visits.splice(LONGEST_HISTORY);
  }

  saveInNavigationHistory(page: string, pageData: Partial<PageData>): void {
    this.navigationHistory.unshift({ page, pageData });
    this.navigationHistory.splice(LONGEST_HISTORY);
  }

  /** Whether to offer a way back to a previous page. */
  checkNavigateBack(): boolean {
    try {
      return (
        this.navigationHistory.length > 1 &&
        !isPageShown(this.router, 'config-manager') &&
        !isPageShown(this.router, StaticConfig.globalConfigDecoded.launchPage)
      );
    } catch (error) {
      console.error('ERROR checkNavigateBack', error);
      return false;
    }
  }

  /** Does what the page on screen says of the back button. */
  navigateBack(): void {
    const page = StaticConfig.currentPage.value;
    if (!page) {
      console.error('navigateBack whitout currentPage data');
      return;
    }
    this.navigateBackObs({
      behavior: page.backButtonBehavior,
      restricPages: page.backButtonRestricPages,
      actionList: page.backButtonActionList,
    }).subscribe(FAILURE_LOG);
  }

  /**
   * Emits when the back step is done, nothing when the user stays for what he typed. While something is
   * open over the page, it only closes that.
   */
  navigateBackObs(options: BackOptions): Observable<unknown> {
    if (StaticConfig.currentPageSpecial.value) {
      return this.closeModalAndDrawer();
    }
    if (options.behavior === 'closeApp') {
      return this.closeApp();
    }
    if (options.behavior === 'executeActions') {
      return this.executeActions(options);
    }
    return this.unsavedPage.leave(() => {
      const target =
        this.navigationHistory.length > 1 ? this.getHistoryTarget(options) : this.goHome();
      return target.pipe(concatMap((entry) => this.navigateToTarget(entry)));
    });
  }

  /** Emits when nothing is open over the page any more, nothing when the user stays there. */
  closeModalAndDrawer(): Observable<null> {
    const close = () => {
      this.transferService.closeAllModal();
      this.transferService.closeAllDrawer();
      return of(null);
    };
    return this.unsavedPage.leave(close, [...document.querySelectorAll('dialog[open]')]);
  }

  getNavigationHistory(): HistoryEntry[] {
    return this.navigationHistory;
  }

  setNavigationHistory(navigationHistory: HistoryEntry[]): void {
    this.navigationHistory = navigationHistory;
  }

  resetNavigationHistory(): void {
    this.navigationHistory = [];
  }

  /** The next project or user has no way back to what the one before saw. */
  forgetVisits(): void {
    this.visits.length = 0;
    this.navigationHistory.splice(1);
  }

  private closeApp(): Observable<null> {
    if (Config.IS_WEB) {
      console.log(' --- EXIT APP !! ---');
      return of(null);
    }
    return this.unsavedPage.leave(() => {
      platform.device.exit();
      return of(null);
    });
  }

  private executeActions({ actionList }: BackOptions): Observable<unknown> {
    if (!this.pageData) {
      throw new Error('No pageData');
    }
    const context = {
      currentRoute: this.pageData.currentRoute,
      previousPageEntryData: this.pageData.entryData,
      OriginElement: 'backButton',
      OriginVcRef: this.currentVcRef,
    };
    return this.actionService
      .executeActions(actionList?.actions ?? [], context)
      .pipe(tellFailure());
  }

  /** Emits the page to return to. It and all newer ones leave the history, since it enters it again. */
  private getHistoryTarget({ behavior, restricPages }: BackOptions): Observable<HistoryEntry> {
    if (behavior === 'default') {
      return of(this.takeFromHistory(1));
    }
    if (behavior !== 'restricPages') {
      throw new Error('behavior has to be default or restricPages');
    }
    for (const route of restricPages ?? []) {
      const index = this.navigationHistory.findIndex(({ page }, i) => i > 0 && page === route);
      if (index > 0) {
        return of(this.takeFromHistory(index));
      }
    }
    console.log(`failed to find targetPage ${JSON.stringify(restricPages)} -> go home`);
    return this.goHome();
  }

  private takeFromHistory(index: number): HistoryEntry {
    return this.navigationHistory.splice(0, index + 1)[index];
  }

  /** Forgets the history and emits the launch page. */
  private goHome(): Observable<HistoryEntry> {
    this.resetNavigationHistory();
    const { launchPage, launchPageEvalute } = StaticConfig.globalConfigDecoded;
    const route = launchPageEvalute
      ? this.evalService.getValue<string>(launchPage).pipe(take(1))
      : of(launchPage);
    return route.pipe(
      map((page) => ({ page, pageData: { currentRoute: page, entryData: {}, flowData: {} } })),
    );
  }

  private navigateToTarget({ page, pageData }: HistoryEntry): Observable<unknown> {
    if (isPageShown(this.router, page)) {
      return of(null);
    }
    this.preparePageData(pageData);
    const pageChange = this.transitions
      .executePageChange(this.leaving, '', page)
      .pipe(tap({ error: () => this.preparePageData({}) }));
    return openPageWhenReady(this.router, pageChange.pipe(map(() => page)), pageData);
  }

  private preparePageData(pageData: Partial<PageData>): void {
    this.transferService.setData({});
    this.transferService.addData(pageData);
  }

  private followRouter({ id, url, restoredState }: NavigationStart): void {
    noteOtherWay(url, !!restoredState);
    // Numbers alone begin anew when the browser loads the application again.
    this.navigation = `${id} ${url}`;
    this.pagePlaceService.leavePage(
      restoredState
        ? this.followBrowser(`${restoredState.navigationId} ${url}`)
        : (this.router.currentNavigation()?.extras.info as PageData | undefined),
    );
  }

  /** The browser's own buttons open a page with the data that it had. Answers that data. */
  private followBrowser(navigation: string): Partial<PageData> {
    const visit = this.visits.find((entry) => entry.navigation === navigation);
    const pageData = visit?.pageData ?? {};
    // A page that lies ahead is not in the history, and nothing leaves it.
    const index = this.navigationHistory.findIndex((entry) => entry.pageData === pageData);
    this.navigationHistory.splice(0, index + 1);
    this.preparePageData(pageData);
    if (visit?.flows) {
      // It lies ahead, and goes on where it was left.
      this.transferService.setFlowData(visit.flows);
    } else if (visit) {
      // Leaving changes them in place.
      this.visits[0].flows = Object.fromEntries(
        Object.entries(this.transferService.getFlowData()).map(([name, flow]) => [
          name,
          { ...flow },
        ]),
      );
      this.transitions.leavePage(this.leaving, pageData.currentRoute).subscribe(FAILURE_LOG);
    }
    return pageData;
  }

  /** The context of a page change that leaves the page on screen. */
  private get leaving(): Context {
    return { currentRoute: this.pageData?.currentRoute, OriginElement: 'back-button' };
  }
}
