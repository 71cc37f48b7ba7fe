/*
 * Turns its two settings into at most one SyncUpdate event on the transfer service, then reports
 * success in either case.
 */
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Shows or hides the progress of a synchronisation. The type "message" has no effect. */
@DefinitionExtends('Action')
export class DialogAction extends Action {
  @InheritableProperty(null)
  action!: 'show' | 'hide' | null;

  @InheritableProperty(null)
  type!: 'synchro' | 'message' | null;

  override execute(): Observable<ActionReport> {
    // Both values of action are tested by name because it may be null. With the type check alone,
    // null would reach the event as show: false and act like hide.
    if (this.type === 'synchro' && (this.action === 'show' || this.action === 'hide')) {
      this.getService('transferService').sendDynamicEvent({
        type: 'SyncUpdate',
        data: { show: this.action === 'show' },
      });
    }
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'DialogAction';
  }
}
