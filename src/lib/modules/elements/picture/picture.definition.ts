import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import {
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** A picture on a page, or behind it. */
@DefinitionExtends('BlockDefinitionAbstract')
export class PictureDefinition extends BlockDefinitionAbstract {
  /** An address. */
  @InheritableProperty()
  path!: string | null;

  /** An expression that gives the reference to a kept file. */
  @InheritableProperty()
  evalPath!: string | null;

  /** The stored file name of one of the project's assets. */
  @InheritableProperty()
  asset!: string | null;

  /** An expression that gives the name under which the project lists an asset. */
  @InheritableProperty()
  evalAsset!: string | null;

  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  @InheritableProperty('')
  width!: string;

  @InheritableProperty('')
  height!: string;

  @InheritableProperty('aspectFit')
  stretch!: 'none' | 'fill' | 'aspectFit' | 'aspectFill';

  @InheritableProperty('left')
  horizontalAlignment!: 'left' | 'center' | 'right';

  /** Which of the four sources above counts. */
  @InheritableProperty('asset')
  type!: 'asset' | 'evalAsset' | 'evalPath' | 'path';

  /** On a phone, the name under which interface tests find the picture. */
  @InheritableProperty()
  atPicture!: string | null;

  override get className(): string {
    return 'PictureDefinition';
  }
}
