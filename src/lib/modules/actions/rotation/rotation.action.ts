/*
 * Defines the action that passes its configured step to `rotate`, which comes from the variant: on
 * a phone it holds or releases the screen, in a browser it does nothing.
 */
import { defer, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { rotate } from '#variant/actions/rotation/rotate';

/** Says how the screen of a phone may turn. */
@DefinitionExtends('Action')
export class Rotation extends Action {
  @InheritableProperty()
  actionType!:
    | 'enableRotation'
    | 'disableRotation'
    | 'setPortrait'
    | 'setLandscape'
    | 'setPortraitAndDisable'
    | 'setLandscapeAndDisable'
    | null;

  override execute(): Observable<ActionReport> {
    // Deferred, so the screen turns on subscription and an error thrown by `rotate` arrives
    // through the stream. A second subscription would turn it again.
    return defer(() => {
      rotate(this.actionType);
      return of(this.getSuccessReport());
    });
  }

  override get className(): string {
    return 'Rotation';
  }
}
