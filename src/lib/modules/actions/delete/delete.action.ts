/*
 * Defines an action that can be configured and run but answers with an error report. The
 * constructor guards the configuration on native phones, and execute then ignores both label and
 * database.
 */
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { Config } from '#lib/shared/config';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';

/** Deletes nothing, and says so: a table is no answer to which document should go. */
@DefinitionExtends('Action')
export class Delete extends Action {
  @InheritableProperty()
  label!: string | null;

  @InheritableProperty()
  database!: string | null;

  constructor(decodedObject: DecodedObject = {}) {
    super(decodedObject);
    // Tests the raw input, so a missing, null or empty database throws on a native phone, as does
    // the default empty object. Elsewhere the action is built without one.
    if (Config.IS_MOBILE_NATIVE && !decodedObject.database) {
      throw new Error('Delete database is required.');
    }
  }

  override execute(): Observable<ActionReport> {
    const errorMessages = 'Delete does not delete documents';
    return of(new ActionReport({ action: this, result: 'error', errorMessages }));
  }

  override get className(): string {
    return 'Delete';
  }
}
