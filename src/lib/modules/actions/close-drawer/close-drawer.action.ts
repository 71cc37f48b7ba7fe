import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/actions/framework/action';
import type { ActionReport } from '#lib/actions/framework/action-report';
import type { TransferService } from '#lib/dynamic/services/transfer.service';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** Closes the open drawer. */
@DefinitionExtends('Action')
export class CloseDrawer extends Action {
  override execute(): Observable<ActionReport> {
    this.getService<TransferService>('transferService').closeAllDrawer();
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'CloseDrawer';
  }
}
