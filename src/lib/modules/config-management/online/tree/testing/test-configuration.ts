/*
 * Gives tests a few kinds of pieces and a configuration made of them, without a real document.
 * registerTestKinds comes before any walk through the pieces, since forEachChild skips kinds that
 * StaticDecoder doesn't know. storedPiece and storedPage build plain stored objects, and
 * useConfiguration puts them into the state. Both the kinds and the configuration are static, so
 * they last until the next call replaces them.
 */
import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  SimpleProperty,
  StyleValue,
  TranslationValue,
} from '#lib/shared/decorators/decorators';

/**
 * Joins in one kind the sorts of properties that the searches tell apart: translated, styled and
 * inheritable values, a reference, and nested pieces.
 */
@DefinitionExtends('ConfigPiece')
class PanelDefinition extends ConfigPiece {
  @TranslationValue()
  @SimpleProperty(null)
  title!: string | null;

  @StyleValue()
  @SimpleProperty(null)
  style!: string | null;

  /**
   * With a second style property, a test can check which of them names a class.
   */
  @StyleValue()
  @SimpleProperty(null)
  titleStyle!: string | null;

  @InheritableProperty(null)
  text!: string | null;

  @InheritableProperty(null)
  colour!: string | null;

  /** Names another piece. */
  @InheritableProperty(null)
  actionId!: string | null;

  @ConfigPieceProperty('multi', [])
  elements!: ConfigPiece[];

  /**
   * Holds a single piece where `elements` holds a list; piecesIn accepts both shapes.
   */
  @ConfigPieceProperty('single', null)
  actionList!: ConfigPiece | null;

  onCreate(): void {}

  override get className(): string {
    return 'PanelDefinition';
  }
}

@DefinitionExtends('ConfigPiece')
class TestActionList extends ConfigPiece {
  @ConfigPieceProperty('multi', [])
  actions!: ConfigPiece[];

  override get className(): string {
    return 'TestActionList';
  }
}

/** Registers panels, which nest and may hold an action list, as elements and as pages. */
export function registerTestKinds(): void {
  const panel = { className: 'PanelDefinition', definition: PanelDefinition };
  // The lists are assigned, not extended, so calling this before each test doesn't pile up
  // declarations.
  StaticDecoder.configHelperDeclarations = [
    { ...panel, name: 'Panel' },
    { name: 'ActionList', className: 'TestActionList', definition: TestActionList },
    { name: 'Synchronization', className: 'ConfigPiece', definition: ConfigPiece },
  ];
  // Pages share the class of panels, which is why a test can give a page `style` or `elements`.
  StaticDecoder.pagesDeclarations = [{ ...panel, name: 'PageBasic', component: PanelDefinition }];
}

export function storedPiece(
  className: string,
  id: string | undefined,
  values: object = {},
): StoredPiece {
  // An `id` among the values would replace the one given as an argument.
  return { class: className, object: { id, ...values } };
}

export function storedPage(route: string, values: object = {}): StoredPage {
  // The route 'home' gives the id 'page-home', which tests expect in their results.
  return { class: 'PageBasic', object: { id: `page-${route}`, route, ...values } };
}

/** Puts the pages and the global action list into the state, as the loader does. */
export function useConfiguration(
  pages: StoredPage[],
  actionList: StoredPiece | never[] = [],
): void {
  // The whole object is replaced, so pages from an earlier call don't remain.
  StaticConfig.config = StaticConfig.getBaseEmpty();
  StaticConfig.config.configVersion = {
    projectCode: '1234',
    configCommitId: '1',
    configRaw: {
      globalConfig: { class: 'ProjectGlobalConfig', object: { actionList } },
      pages,
      tests: null,
      translations: {},
      css: {},
      assets: [],
    },
  };
}
