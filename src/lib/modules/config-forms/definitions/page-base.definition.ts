import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  SimpleProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';
import { ConfigPiece } from './config-piece';
import type { ElementDefinitionAbstract } from './element-definition-abstract';

/** "PageModal" marks a page that is shown in a modal or a drawer. */
export type PageType = 'PageBasic' | 'PageScrollView' | 'PageModal';
export type BackButtonBehavior = 'default' | 'restricPages' | 'closeApp' | 'executeActions';

/** A picture that stands behind a page: an asset of the project, or any address. */
export interface BackgroundImage extends ConfigPiece {
  asset: string | null;
  path: string | null;
}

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

  /** On a phone, the height in a modal or a drawer: "300", "50%", or empty for that of the content. */
  @SimpleProperty('300')
  modalHeight!: string;

  /** On a phone, only such a page can open a drawer. */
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
  backgroundImage!: BackgroundImage | null;

  override get className(): string {
    return 'PageBaseDefinition';
  }
}
