import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/actions/framework/action';
import type { ActionReport } from '#lib/actions/framework/action-report';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import type { UpdateStoreService } from '#lib/storage/store/update-store.service';

/** Forgets all secrets, those of other projects too. */
@DefinitionExtends('Action')
export class DeleteCryptedData extends Action {
  override execute(): Observable<ActionReport> {
    this.getService<UpdateStoreService>('updateStoreService').removeAlCryptedData();
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'DeleteCryptedData';
  }
}
