import { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** A button that runs its actions, whatever the state of the form around it. */
@DefinitionExtends('ButtonDefinitionAbstract')
export class Button extends ButtonDefinitionAbstract {
  override get className(): string {
    return 'Button';
  }
}
