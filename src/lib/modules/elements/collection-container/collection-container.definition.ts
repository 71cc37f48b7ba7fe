import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** Shows its elements several times: a fixed number, or once for each entry of a list. */
@DefinitionExtends('BlockDefinitionAbstract')
export class CollectionContainer extends BlockDefinitionAbstract {
  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  @InheritableProperty('repeat')
  sourceType!: 'repeat' | 'pictureCollection';

  /** For "repeat". */
  @InheritableProperty(1)
  repeatNumber!: number;

  /** For "pictureCollection", an expression that gives the list. */
  @InheritableProperty()
  evalImageCollectionSource!: string | null;

  /** On a phone, the direction in which the copies follow one another. */
  @InheritableProperty('horizontal')
  orientation!: 'horizontal' | 'vertical';

  /** Of each copy. */
  @StyleValue()
  @InheritableProperty()
  elementStyle!: string | null;

  override get className(): string {
    return 'CollectionContainer';
  }
}
