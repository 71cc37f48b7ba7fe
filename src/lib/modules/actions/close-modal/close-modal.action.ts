/*
 * Hands the closing of modals to closeOverlays, with a selector for the modal page element and a
 * callback that closes and then waits.
 */
import { timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { closeOverlays } from '#lib/actions/framework/report-leaving';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import { TIMERS } from '#lib/shared/timers';

/** Closes every open modal. */
@DefinitionExtends('Action')
export class CloseModal extends Action {
  override execute(actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return closeOverlays(this, actionsReport, context, {
      selector: 'app-modal-page',
      close: () => {
        this.getService('transferService').closeAllModal();
        // The timer starts on subscription, after the close call, and emits once when
        // TIMERS.modalClosing has passed. Returning a value at once would drop this pause.
        return timer(TIMERS.modalClosing);
      },
    });
  }

  override get className(): string {
    return 'CloseModal';
  }
}
