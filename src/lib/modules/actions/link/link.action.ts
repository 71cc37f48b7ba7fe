import { concatMap, defer, from, map, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { isSaveRefused, reportLeaving } from '#lib/actions/framework/report-leaving';
import { hasUserLeft, joinVisit } from '#lib/actions/framework/visit';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { forgetPage, isPageShown, openPageWhenReady } from '#lib/dynamic/navigation/page-address';
import type { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { Config } from '#lib/shared/config';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { currentValue } from '#lib/shared/utils/current-value';

type Router = Parameters<typeof forgetPage>[0];

/** Opens another page, or goes back to a previous one. */
@DefinitionExtends('Action')
export class Link extends Action {
  @InheritableProperty('Page')
  type!: 'Page' | 'DebugPage' | 'PerformanceTestPage' | 'HistoryPage';

  @InheritableProperty(null)
  route!: string | null;

  /** An expression that gives the route when `route` is empty. */
  @InheritableProperty(null)
  evalRoute!: string | null;

  /** The pages to which "HistoryPage" may go back, the preferred one first; all when empty. */
  @InheritableProperty(null)
  restricPages!: string[] | null;

  /** Names this page change to the page flows that write only for some links. */
  @InheritableProperty(null)
  actionRef!: string | null;

  /** Opens the page anew even when it is on screen. */
  @InheritableProperty(false)
  force!: boolean;

  override execute(actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const isSubmitted = context.OriginElement === 'SubmittButton' && !isSaveRefused(actionsReport);
    if (
      isSubmitted ||
      this.getService('transitionManagerService').keepsForm(context, this.actionRef)
    ) {
      this.unsavedPage.forms?.letGo(context);
    }
    const leaving = this.navigate(context).pipe(tap((hasLed) => hasLed && joinVisit(context)));
    return reportLeaving(this, leaving);
  }

  override get className(): string {
    return 'Link';
  }

  /** Applies the page flows, then asks for the page and does not wait for it. */
  changeRoute(context: Context): Observable<unknown> {
    return this.getRoute(context).pipe(
      // The expression may have taken long.
      concatMap((route) => (hasUserLeft(context) ? of(null) : this.open(route, context))),
    );
  }

  getRoute(context: Context): Observable<string> {
    if (this.route) {
      return of(this.route);
    }
    if (this.evalRoute) {
      // A route that isn't there names itself, so an expression that gives none stands for it.
      const { evalRoute } = this;
      return this.getService('evalService')
        .getValue<string | null | undefined>(evalRoute, context)
        .pipe(
          currentValue(),
          map((route) => route || evalRoute),
        );
    }
    throw new Error('You must define a route, evalRoute');
  }

  private open(route: string, context: Context): Observable<unknown> {
    const change = () =>
      this.getService('transitionManagerService')
        .executePageChange(context, this.actionRef, route)
        .pipe(map(() => route));
    return isPageShown(this.router, route)
      ? // It stays, so what the flows have prepared for it would reach another page.
        change().pipe(tap(() => this.getService('transferService').getPageData()))
      : this.unsavedPage.leave(() => openPageWhenReady(this.router, defer(change)));
  }

  private navigate(context: Context): Observable<unknown> {
    switch (this.type) {
      case 'DebugPage':
        return this.openBuiltInPage('debug-page');
      case 'PerformanceTestPage':
        return this.openBuiltInPage('performance-test-page');
      case 'HistoryPage':
        return this.goBack();
      default:
        return this.force
          ? this.unsavedPage.leave(() => this.reload(context))
          : this.changeRoute(context);
    }
  }

  private openBuiltInPage(name: string): Observable<unknown> {
    return this.unsavedPage.leave(() => of(this.router.navigate([Config.PATH_PREFIX + name])));
  }

  private goBack(): Observable<unknown> {
    const restricPages = this.restricPages ?? [];
    return this.getService('backButtonService').navigateBackObs({
      behavior: restricPages.length > 0 ? 'restricPages' : 'default',
      restricPages,
    });
  }

  /** The dynamic page ignores this route, so the next one counts as a change of page. */
  private reload(context: Context): Observable<unknown> {
    return from(forgetPage(this.router)).pipe(concatMap(() => this.changeRoute(context)));
  }

  private get unsavedPage(): UnsavedPageService {
    return this.getService('backButtonService').unsavedPage;
  }

  private get router(): Router {
    return this.getService('router');
  }
}
