import { DefinitionExtends } from '#lib/shared/decorators/decorators';
import { ElementDefinitionAbstract } from './element-definition-abstract';

/** An element that is not an input of a form. */
@DefinitionExtends('ElementDefinitionAbstract')
export abstract class BlockDefinitionAbstract extends ElementDefinitionAbstract {
  override setElementType(): void {
    this.elementType = 'block';
  }

  override get className(): string {
    return 'BlockDefinitionAbstract';
  }
}
