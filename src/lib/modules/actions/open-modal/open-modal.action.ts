import { concatMap, defaultIfEmpty, delay, map, of, switchMap, timer } from 'rxjs';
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
import { currentValue } from '#lib/shared/utils/current-value';
import type { MediaEntry } from '#lib/storage/files/media-value';
import { showMedia } from '#variant/actions/open-modal/show-media';

/** Shows a configured page or a picture over the current page. */
@DefinitionExtends('Action')
export class OpenModal extends Action {
  /** Shows the page. The module of the kind sets it, since pieces import no components. */
  static pageComponent: PieceComponent;

  @InheritableProperty('page')
  type!: 'page' | 'showMedia';

  @InheritableProperty()
  route!: string | null;

  /** Not supported: the action fails when it is set. */
  @InheritableProperty()
  evalRoute!: string | null;

  /** On a phone, takes the place of the page's own height. */
  @InheritableProperty()
  forceModalHeight!: string | null;

  /** Whether the actions after this one wait for the page to close. */
  @InheritableProperty(true)
  waitModalCloseToTerminateAction!: boolean;

  /** An expression that gives the entry of a media value to show. */
  @InheritableProperty()
  evalMedia!: string | null;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return this.open(context).pipe(
      defaultIfEmpty(null),
      map(() => this.getSuccessReport()),
    );
  }

  override get className(): string {
    return 'OpenModal';
  }

  private open(context: Context): Observable<unknown> {
    switch (this.type) {
      case 'page':
        return openOverlayPage(this).pipe(switchMap((page) => this.showPage(page, context)));
      case 'showMedia':
        return this.showMedia(context);
      default:
        throw new Error(`OpenModal cannot have the type "${this.type as string}"`);
    }
  }

  private showPage(page: PageBaseDefinition, run: Context): Observable<unknown> {
    const { closed } = this.getService(Config.IS_WEB ? 'matDialog' : 'modalDialogService').open(
      OpenModal.pageComponent,
      {
        data: {
          page,
          pageData: {},
          currentRoute: 'tmp-modal',
          forceModalHeight: this.forceModalHeight,
          run,
        },
        label: page.route,
        isOfProject: true,
        ...(Config.IS_WEB ? { width: '250px' } : { place: 'bottom' }),
      },
    );
    StaticConfig.currentPageSpecial.next('modal');
    forgetWhenClosed(closed, this.getService('transferService'));
    // Whoever closes the modal finishes first, lest he also close what the next action opens.
    return this.waitModalCloseToTerminateAction ? closed.pipe(delay(0)) : timer(0);
  }

  private showMedia(context: Context): Observable<unknown> {
    const evalService = this.getService('evalService');
    const media = evalService.evaluate<MediaEntry | null>(this.evalMedia ?? '', context);
    return (media ?? of(null)).pipe(
      currentValue(),
      concatMap((entry) => {
        if (!entry) {
          throw new Error(`"${this.evalMedia}" gives no media to show`);
        }
        return showMedia(entry.picture || entry.thumb);
      }),
    );
  }
}
