/*
 * Checks how stored data becomes live pieces and how global variables get into its texts.
 * PanelDefinition, a small definition that can hold others of its kind, goes into the decoder's
 * static tables before each test. StaticConfig is reset afterwards, so that the variables of one
 * test don't reach the next. The first group covers plain data, nested pieces, and retired and
 * unknown kinds; the second runs one list of variables against many texts.
 */
import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { GlobalVariable } from '#lib/documents/config-document';
import { ConfigPieceProperty, DefinitionExtends } from '#lib/shared/decorators/decorators';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';
import { StaticDecoder } from './static-decoder';

@DefinitionExtends('ConfigPiece')
class PanelDefinition extends ConfigPiece {
  @ConfigPieceProperty('multi', []) panels!: PanelDefinition[];

  readonly childrenSeenWhenMade: unknown;

  /**
   * Keeps the panels as they arrive, so that a test can tell whether they were already decoded
   * when the constructor ran.
   */
  constructor(decodedObject: DecodedObject) {
    super();
    this.childrenSeenWhenMade = decodedObject.panels;
  }

  override get className(): string {
    return 'PanelDefinition';
  }
}

const panelComponent = new KindComponent(() => Promise.resolve(class {}));
class PanelForm {}

function useGlobalVariables(...globalVariables: GlobalVariable[]): void {
  StaticConfig.config.globalConfigEdited = StaticDecoder.createClass('ProjectGlobalConfig', {
    globalVariables,
  });
}

beforeEach(() => {
  // New arrays matter here, because the decoder keeps its name map per array. The hole at the
  // start shows that empty entries are passed over.
  StaticDecoder.elementDeclarations = [
    undefined,
    {
      name: 'Panel',
      className: 'PanelDefinition',
      definition: PanelDefinition,
      component: panelComponent,
      configFormComponent: PanelForm,
      elementType: 'block',
      elementCategory: 'basic',
    },
  ];
  StaticDecoder.configHelperDeclarations = [
    // The element of the same name comes first.
    { name: 'Panel', className: 'Other', definition: ConfigPiece },
    { name: 'ActionList', className: 'ConfigPiece', definition: ConfigPiece },
  ];
  // Other tests of the same process may have filled these.
  StaticDecoder.actionDeclarations = [];
  StaticDecoder.pagesDeclarations = [];
});

afterEach(() => {
  StaticDecoder.elementDeclarations = [];
  StaticDecoder.configHelperDeclarations = [];
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

describe('decoding', () => {
  // A record with a class but no object is not a stored piece and stays plain. Comparing the JSON
  // texts also checks the order of the keys: b stays before a.
  it.each([
    null,
    0,
    false,
    'text',
    [1, null, ['a']],
    { class: 'Panel' },
    { b: { class: 'Panel' }, a: [{}] },
  ])('rebuilds plain data as it is: %j', (value) => {
    expect(JSON.stringify(StaticDecoder.configDecodeRec(value, true))).toBe(JSON.stringify(value));
  });

  it('makes a live piece of each stored one, children first', () => {
    const inner = { class: 'Panel', object: { id: 'inner' } };
    const stored = { list: [{ class: 'Panel', object: { id: 'outer', panels: [inner] } }] };
    const before = structuredClone(stored);
    const { list } = StaticDecoder.configDecodeRec<{ list: PanelDefinition[] }>(stored, false);
    const [outer] = list;
    expect(outer).toBeInstanceOf(PanelDefinition);
    expect(outer).toMatchObject({
      pieceName: 'Panel',
      kindComponent: panelComponent,
      relatedConfigFormComponent: PanelForm,
    });
    expect(outer.panels[0]).toBeInstanceOf(PanelDefinition);
    // This has to be the same array, not just an equal one: the children were finished before the
    // outer constructor ran, and applying the defaults kept them.
    expect(outer.childrenSeenWhenMade).toBe(outer.panels);
    expect(stored).toEqual(before);
  });

  // The maker of a retired kind ignores the stored values, so even the id is gone.
  it('makes an empty record of a kind that means nothing any more', () => {
    expect(StaticDecoder.configDecodeRec([{ class: 'Lock', object: { id: 'a' } }], true)).toEqual([
      {},
    ]);
  });

  it('fails for an unknown kind, after it listed the known ones', () => {
    const log = vi.spyOn(console, 'log').mockImplementation(() => undefined);
    const page = { elements: [{ class: 'Table', object: {} }] };
    expect(() => StaticDecoder.configDecodeRec(page, false)).toThrow(
      'Type Table is not defined (createClass issue)',
    );
    // The hole in the element table does not show up in its list.
    expect(log.mock.calls).toEqual([
      ['elementDeclaration', ['Panel']],
      ['actionDeclarations', []],
      ['configHelperDeclarations', ['Panel', 'ActionList']],
      ['pagesDeclarations', []],
    ]);
    log.mockRestore();
  });

  // ProjectGlobalConfig can be created, but it stands in no table and so has no registered class
  // name.
  it('knows the class names of declared kinds only', () => {
    expect(StaticDecoder.getClassName('Panel')).toBe('PanelDefinition');
    expect(() => StaticDecoder.getClassName('ProjectGlobalConfig')).toThrow(
      'config name ProjectGlobalConfig is not knowned',
    );
  });
});

describe('global variables', () => {
  // The third text shows that search values are literal and not patterns, and that $& in a
  // replacement has no special meaning. In the last one %%toLast%% first becomes %%last%%; since
  // the text also held %%last%% from the start, that later variable then replaces both.
  it.each([
    { text: 'A %%a%% B %%a%%', decoded: 'A x B x' },
    { text: 'no marker a.b(c)', decoded: 'no marker a.b(c)' },
    { text: '%% a.b(c) aXb(c)', decoded: '%% $& aXb(c)' },
    { text: 'url %%b%%', decoded: 'url no global value on current tag for %%b%%' },
    { text: '%%known%%', decoded: 'https://server' },
    // Only variables of the text itself apply, also to what an earlier one put in.
    { text: '%%outer%%', decoded: '[%%a%%]' },
    { text: '%%outer%% %%last%%', decoded: '[%%a%%] end' },
    { text: '%%toLast%%', decoded: '%%last%%' },
    { text: '%%toLast%% %%last%%', decoded: 'end end' },
  ])('replaces them in "$text"', ({ text, decoded }) => {
    // An empty search value occurs in every text and would put its replacement between all
    // characters, so it has to be skipped.
    useGlobalVariables(
      { type: 'static', searchValue: '', replaceValue: 'never' },
      { type: 'static', searchValue: '%%a%%', replaceValue: 'x' },
      { type: 'static', searchValue: 'a.b(c)', replaceValue: '$&' },
      { type: 'onTag', searchValue: '%%b%%' },
      { type: 'onTag', searchValue: '%%known%%' },
      { type: 'static', searchValue: '%%outer%%', replaceValue: '[%%a%%]' },
      { type: 'static', searchValue: '%%toLast%%', replaceValue: '%%last%%' },
      { type: 'static', searchValue: '%%last%%', replaceValue: 'end' },
    );
    StaticConfig.config.globalValues = [{ key: '%%known%%', value: 'https://server' }];
    // The text stands both as key and as value, to show that only values are replaced.
    const stored = { [text]: [text] };
    expect(StaticDecoder.configDecodeRec(stored, true)).toEqual({ [text]: [decoded] });
    expect(StaticDecoder.configDecodeRec(stored, false)).toEqual(stored);
  });
});
