import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { KnownProject } from '#lib/elements/known-project/known-project.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** Lets the user open another project. */
@DefinitionExtends('BlockDefinitionAbstract')
export class ConfigManagerMultiDefinition extends BlockDefinitionAbstract {
  /** Offers to go on with the project that was open before. */
  @InheritableProperty()
  currentProjectLoadingAvailable!: boolean | undefined;

  /** Offers to follow a project while its designer edits it. */
  @InheritableProperty(false)
  autoReloadAvailable!: boolean;

  @InheritableProperty()
  codeLoadingModeAvailable!: boolean | undefined;

  @StyleValue()
  @InheritableProperty()
  style!: string | undefined;

  @StyleValue()
  @InheritableProperty()
  validateButtonStyle!: string | undefined;

  @StyleValue()
  @InheritableProperty()
  launchButtonStyle!: string | undefined;

  @StyleValue()
  @InheritableProperty()
  listpickerStyle!: string | undefined;

  @ConfigPieceProperty('multi')
  knonwProjects!: KnownProject[];

  // Names by which automatic tests find the controls of a phone:
  @InheritableProperty('appCodeTextField')
  atAppCodeTextField!: string;

  @InheritableProperty('appCodeValidationButton')
  atAppCodeValidationButton!: string;

  @InheritableProperty('appCodeListPicker')
  atAppCodeListPicker!: string;

  @InheritableProperty('appLaunchButton')
  atAppLaunchButton!: string;

  @InheritableProperty('appCodeSelectSwitch')
  atAppCodeSelectSwitch!: string;

  override get className(): string {
    return 'ConfigManagerMultiDefinition';
  }
}
