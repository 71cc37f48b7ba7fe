import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Shows how far a synchronisation is. */
@DefinitionExtends('BlockDefinitionAbstract')
export class SynchroEmbedded extends BlockDefinitionAbstract {
  /** Whether a browser shows the bar; a phone always does. */
  @InheritableProperty(true)
  taskProgressionDisplay!: boolean;

  /** Shows the bar alone. */
  @InheritableProperty(true)
  miniSynchro!: boolean;

  /** The id of a synchronisation action, or "all". */
  @InheritableProperty('all')
  listenToSynchroId!: string;

  override get className(): string {
    return 'SynchroEmbedded';
  }
}
