import { defaultIfEmpty, delay, map, switchMap, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { forgetWhenClosed, openOverlayPage } from '#lib/actions/framework/open-overlay-page';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import type { PieceComponent } from '#lib/config-management/model/registries/kind-component';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Shows a configured page beside the current one, such as a menu. */
@DefinitionExtends('Action')
export class OpenDrawer extends Action {
  /** Shows the page in a browser. The module of the kind sets it, since pieces import no components. */
  static pageComponent: PieceComponent;

  @InheritableProperty(null)
  route!: string | null;

  /** Not supported: the action fails when it is set. */
  @InheritableProperty(null)
  evalRoute!: string | null;

  /** In a browser, the actions after this one wait for the drawer to close. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return openOverlayPage(this).pipe(
      switchMap((page) =>
        Config.IS_WEB ? this.manageWeb(page, context) : this.manageMobile(page),
      ),
      defaultIfEmpty(null),
      map(() => this.getSuccessReport()),
    );
  }

  override get className(): string {
    return 'OpenDrawer';
  }

  private manageWeb(page: PageBaseDefinition, run: Context): Observable<unknown> {
    const { closed } = this.getService('matDialog').open(OpenDrawer.pageComponent, {
      data: { page, pageData: {}, currentRoute: 'tmp-modal', run },
      label: page.route,
      isOfProject: true,
      place: 'left',
      width: '250px',
    });
    StaticConfig.currentPageSpecial.next('drawer');
    forgetWhenClosed(closed, this.getService('transferService'));
    // Whoever closes the drawer finishes first, lest he also close what the next action opens.
    return closed.pipe(delay(0));
  }

  /** The page on screen holds the drawer, if it has a menu. */
  private manageMobile(page: PageBaseDefinition): Observable<unknown> {
    StaticConfig.currentPageSpecial.next('drawer');
    this.getService('transferService').openDrawer.next(page);
    return timer(0);
  }
}
