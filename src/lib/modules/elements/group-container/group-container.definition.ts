/*
 * Defines what a configuration can say about a group container: the elements it holds, and whether
 * they scroll on a phone, which they don't unless it is set.
 */
import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';

/** Keeps its elements together. */
@DefinitionExtends('BlockDefinitionAbstract')
export class GroupContainer extends BlockDefinitionAbstract {
  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  /** On a phone, how the elements scroll. */
  @InheritableProperty('none')
  scroll!: 'none' | 'vertical';

  /**
   * The module registers the kind under this same string, so the two have to change together.
   */
  override get className(): string {
    return 'GroupContainer';
  }
}
