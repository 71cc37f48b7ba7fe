import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** Places its elements in columns and rows, by their `col` and `row`. */
@DefinitionExtends('BlockDefinitionAbstract')
export class GridContainer extends BlockDefinitionAbstract {
  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  /** A size for each column, such as "*,4*,50": shares of the free space and fixed sizes. */
  @InheritableProperty('*')
  columns!: string;

  /** A size for each row, like those of the columns. */
  @InheritableProperty('*')
  rows!: string;

  @InheritableProperty('')
  width!: string;

  @InheritableProperty('')
  height!: string;

  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  override get className(): string {
    return 'GridContainer';
  }
}
