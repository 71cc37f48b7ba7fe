import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import type { Sort } from '#lib/actions/helpers/sort/sort.definition';
import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { PressAction } from '#lib/elements/press-action/press-action.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** Shows the documents of a local table, each as a row made of the same elements. */
@DefinitionExtends('BlockDefinitionAbstract')
export class ListDefinition extends BlockDefinitionAbstract {
  @InheritableProperty(null)
  database!: string | null;

  /** On a phone. Empty, the list is as high as its rows. */
  @InheritableProperty(500)
  height!: string | number | null;

  @StyleValue()
  @InheritableProperty(null)
  style!: string | null;

  /** Tables to read one after the other in place of `database`, each with filters of its own. */
  @InheritableProperty(null)
  multipleTable!: { databaseNme: string; filters?: Filter[] | null }[] | null;

  @ConfigPieceProperty('single')
  tapAction!: PressAction | null;

  @ConfigPieceProperty('single')
  longPressAction!: PressAction | null;

  @ConfigPieceProperty('multi', [])
  sort!: Sort[];

  @ConfigPieceProperty('multi', [])
  filters!: Filter[];

  /** What a row shows, in the order of this list. */
  @ConfigPieceProperty('multi', [])
  elements!: ElementDefinitionAbstract[];

  override get className(): string {
    return 'ListDefinition';
  }
}
