/*
 * Hands the closing of drawers to closeOverlays, which gets the action, the reports so far, the
 * context, a selector for the drawer elements and a callback that does the closing.
 */
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { closeOverlays } from '#lib/actions/framework/report-leaving';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** Closes the open drawer. */
@DefinitionExtends('Action')
export class CloseDrawer extends Action {
  override execute(actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return closeOverlays(this, actionsReport, context, {
      selector: 'app-drawer-page, app-side-drawer',
      // The closing runs when the callback is called; of then emits its return value and completes
      // at once, without a delay.
      close: () => of(this.getService('transferService').closeAllDrawer()),
    });
  }

  override get className(): string {
    return 'CloseDrawer';
  }
}
