import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** Collects what its questions ask for. Its id names it in all events. */
@DefinitionExtends('BlockDefinitionAbstract')
export class Form extends BlockDefinitionAbstract {
  /** Questions and blocks. */
  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  /** Whether the form begins with the document that the page was opened with. */
  @InheritableProperty(true)
  usePageData!: boolean;

  @StyleValue()
  @InheritableProperty(null)
  style!: string | null;

  @InheritableProperty(false)
  executeActionsOnValueChange!: boolean;

  /** How long the values rest before the actions run, in milliseconds. */
  @InheritableProperty(2000)
  valueChangeDebouceTime!: number;

  /** Runs after changes of value. */
  @ConfigPieceProperty('single')
  actionList?: ActionList | null;

  override get className(): string {
    return 'Form';
  }
}
