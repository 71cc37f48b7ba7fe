import { BlockDefinitionAbstract } from '#lib/elements/framework/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/elements/framework/element-definition-abstract';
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

  override get className(): string {
    return 'OverlayContainer';
  }
}
