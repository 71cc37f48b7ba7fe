/*
 * Defines what a configuration can hold for an overlay container: a list of child elements and an
 * optional style.
 */
import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** On a phone, lays its elements over one another, the last on top. */
@DefinitionExtends('BlockDefinitionAbstract')
export class OverlayContainer extends BlockDefinitionAbstract {
  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  /**
   * Has to match the className in the module's provideElement call, which registers this
   * definition.
   */
  override get className(): string {
    return 'OverlayContainer';
  }
}
