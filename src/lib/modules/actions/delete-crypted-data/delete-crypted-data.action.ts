/*
 * Removes the encrypted data through the update store service and reports success.
 */
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** Forgets all secrets, those of other projects too. */
@DefinitionExtends('Action')
export class DeleteCryptedData extends Action {
  /**
   * The removal happens as soon as execute is called, not on subscription, and its return value
   * has no influence on the report.
   */
  override execute(): Observable<ActionReport> {
    this.getService('updateStoreService').removeAlCryptedData();
    return of(this.getSuccessReport());
  }

  override get className(): string {
    return 'DeleteCryptedData';
  }
}
