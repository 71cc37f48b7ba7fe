/*
 * Adds no property to those it inherits, and answers with a class name of its own.
 */
import { ListDefinition } from '#lib/elements/list/list.definition';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** A list of plain rows. */
@DefinitionExtends('ListDefinition')
export class ListBasic extends ListDefinition {
  override get className(): string {
    return 'ListBasic';
  }
}
