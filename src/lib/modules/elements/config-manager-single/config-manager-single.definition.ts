import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Lets the user choose the one project that the application opens from then on. */
@DefinitionExtends('BlockDefinitionAbstract')
export class ConfigManagerSingleDefinition extends BlockDefinitionAbstract {
  /** Only stored. */
  @InheritableProperty()
  text!: string | undefined;

  override get className(): string {
    return 'ConfigManagerSingleDefinition';
  }
}
