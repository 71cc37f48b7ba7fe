import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { ActionList } from '#lib/elements/action-list/action-list.definition';
import type { ElementDefinitionAbstract } from '#lib/elements/framework/element-definition-abstract';
import type { PictureDefinition } from '#lib/elements/picture/picture.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  SimpleProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** "PageModal" marks a page that is shown in a modal or a drawer. */
export type PageType = 'PageBasic' | 'PageScrollView' | 'PageModal';
export type BackButtonBehavior = 'default' | 'restricPages' | 'closeApp' | 'executeActions';

/** A configured page. Its type decides which component shows it. */
@DefinitionExtends('ConfigPiece')
export class PageBaseDefinition extends ConfigPiece {
  @SimpleProperty(null)
  pageType!: PageType | null;

  /** Written by the designer, for nobody. */
  @SimpleProperty(null)
  component!: string | null;

  /** The name under which the page is found and opened. */
  @SimpleProperty(null)
  route!: string;

  @SimpleProperty(null)
  comment!: string | null;

  /** Only a signed-in user sees the page. */
  @SimpleProperty(true)
  loginProtected!: boolean;

  /** On a phone, the height of the page in a modal or a drawer. */
  @SimpleProperty('300')
  modalHeight!: string;

  /** On a phone, the page stands beside a drawer. */
  @SimpleProperty(false)
  menu!: boolean;

  @SimpleProperty('default')
  backButtonBehavior!: BackButtonBehavior;

  /** The pages to return to under "restricPages", the preferred one first. */
  @SimpleProperty(null)
  backButtonRestricPages!: string[] | null;

  @ConfigPieceProperty('multi', null)
  elements!: ElementDefinitionAbstract[];

  @ConfigPieceProperty('single', null)
  backButtonActionList!: ActionList | null;

  @StyleValue()
  @SimpleProperty(null)
  style!: string | null;

  @ConfigPieceProperty('single', null)
  backgroundImage!: PictureDefinition | null;

  override get className(): string {
    return 'PageBaseDefinition';
  }
}
