import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** One fixed item of a drop-down. */
@DefinitionExtends('ConfigHelper')
export class DDStaticOption extends ConfigHelper {
  /** A translation key, or the text itself. */
  @InheritableProperty(null)
  display!: string | null;

  @InheritableProperty(null)
  value!: unknown;

  /** An expression that gives the value instead of `value`. */
  @InheritableProperty(null)
  evalValue!: string | null;

  override get className(): string {
    return 'DDStaticOption';
  }
}
