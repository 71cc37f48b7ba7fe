import { ConfigHelper } from '#lib/config-forms/definitions/config-helper';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** A value of a form that goes into the key-value store. */
@DefinitionExtends('ConfigHelper')
export class StorageField extends ConfigHelper {
  @InheritableProperty(null)
  fiedlInStore!: string | null;

  @InheritableProperty(null)
  fieldInForm!: string | null;

  /** Whether the value is a secret. */
  @InheritableProperty(false)
  crypted!: boolean;

  /** Whether the value outlives the application. A secret does on a phone, and never in a browser. */
  @InheritableProperty(false)
  saveInStorage!: boolean;

  override get className(): string {
    return 'StorageField';
  }
}
