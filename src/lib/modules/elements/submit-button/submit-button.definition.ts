import { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** A button that checks a form and hands it to its actions. */
@DefinitionExtends('ButtonDefinitionAbstract')
export class SubmitButton extends ButtonDefinitionAbstract {
  /** The id of a form elsewhere on the page, or "all" for any. Null for the form around the button. */
  @InheritableProperty(null)
  useSpecificFormId!: string | null;

  @InheritableProperty(false)
  executeActionsForInvalidForm!: boolean;

  override get className(): string {
    return 'SubmitButton';
  }
}
