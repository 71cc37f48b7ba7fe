import type { Action } from '#lib/config-forms/definitions/action';
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import type { DialogChoice } from '#lib/elements/dialog-choice/dialog-choice.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';

/** What a tap or a long press does: run actions, or offer choices that run theirs. */
@DefinitionExtends('ConfigHelper')
export class PressAction extends ConfigHelper {
  @InheritableProperty(null)
  type!: 'action' | 'dialog' | null;

  /** Stored for the designer, like `routeParam`. The player opens no page here. */
  @InheritableProperty(null)
  route!: string | null;

  @InheritableProperty(null)
  routeParam!: unknown;

  /** For "action". */
  @ConfigPieceProperty('multi', [])
  actions!: Action[];

  /** For "dialog", a translation key. */
  @InheritableProperty(null)
  dialogText!: string | null;

  /** On a phone, shown as it stands. */
  @InheritableProperty(null)
  dialogCancelButtonText!: string | null;

  @ConfigPieceProperty('multi', [])
  dialogChoices!: DialogChoice[];

  override get className(): string {
    return 'PressAction';
  }
}
