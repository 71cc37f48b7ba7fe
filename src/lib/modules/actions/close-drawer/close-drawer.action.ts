import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** Closes the open drawer. */
@DefinitionExtends('Action')
export class CloseDrawer extends Action {
  override execute(): Observable<ActionReport> {
    this.getService('transferService').closeAllDrawer();
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'CloseDrawer';
  }
}
