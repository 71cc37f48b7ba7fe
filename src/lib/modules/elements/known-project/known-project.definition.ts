import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import {
  DefinitionExtends,
  InheritableProperty,
  TranslationValue,
} from '#lib/shared/decorators/decorators';

/** A project that a project picker offers from the start. */
@DefinitionExtends('ConfigHelper')
export class KnownProject extends ConfigHelper {
  @TranslationValue()
  @InheritableProperty()
  name!: string | undefined;

  /** A project code, or one with "-" and a tag after it. */
  @InheritableProperty()
  code!: string | undefined;

  override get className(): string {
    return 'KnownProject';
  }
}
