import { map, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import { TIMERS } from '#lib/shared/timers';

/** Closes every open modal. */
@DefinitionExtends('Action')
export class CloseModal extends Action {
  override execute(): Observable<ActionReport> {
    this.getService('transferService').closeAllModal();
    return timer(TIMERS.modalClosing).pipe(map(() => this.getSuccessReport()));
  }

  override get className(): string {
    return 'CloseModal';
  }
}
