import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';

/** One choice that a press offers, with the actions that it runs. */
@DefinitionExtends('ConfigHelper')
export class DialogChoice extends ConfigHelper {
  /** A translation key. */
  @InheritableProperty(null)
  label!: string | null;

  @ConfigPieceProperty('single', () => StaticDecoder.createClass('ActionList', {}))
  actionList!: ActionList;

  override get className(): string {
    return 'DialogChoice';
  }
}
