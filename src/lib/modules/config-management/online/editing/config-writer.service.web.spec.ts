/*
 * Runs edits through the writer on small configurations built from test pieces, and compares both
 * the result and the parts reported as touched. The current configuration sits in a module
 * variable: use sets it up, write replaces it with the result of an edit, and find, targetsOf and
 * allPieces read it afresh, so the order of writes within a test matters. The largest group covers
 * pieces that follow an origin; others cover pages, moves, style classes, assets, translations and
 * the choice of origins.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  findDuplicateIds,
  findOriginInconsistencies,
} from '#lib/config-management/online/tree/consistency-checks';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type {
  InheritData,
  ProjectConfiguration,
  StoredPage,
  StoredPiece,
} from '#lib/documents/config-document';
import type { ChangeRecord } from './change-record';
import { ConfigWriterService } from './config-writer.service';
import { copyPiece } from './copy-piece';
import type { DeleteBehavior } from './edit-pieces';
import { applyOrigin, setConfigPiecesChildrenIsOrigin } from './inheritance';
import { findTargetsByOriginId, getPotentialOrigins } from './origins';

let configuration: ProjectConfiguration;

beforeEach(registerTestKinds);

/**
 * The children come after the spread, so they win over an "elements" in the values, and a panel
 * without children holds an empty list.
 */
const panel = (id: string, values: object = {}, ...elements: StoredPiece[]): StoredPiece =>
  storedPiece('Panel', id, { ...values, elements });

/**
 * Keys are routes, and their order is the order of the pages, which some tests rely on when they
 * read pages[0] or pages[1]. The optional action list belongs to the global settings, so touching
 * it shows up as "globalConfig".
 */
function use(pages: Record<string, StoredPiece[]>, actionList?: StoredPiece): void {
  const stored = Object.entries(pages).map(([route, elements]) => storedPage(route, { elements }));
  useConfiguration(stored, actionList);
  configuration = StaticConfig.getWholeConfig();
}

/** Makes the edit, and answers what it touched. The configuration before it must not change. */
function write(change: ChangeRecord): ChangedParts {
  // The snapshot proves that the writer leaves its input alone. If the edit throws, the module
  // variable is not replaced, so a test can go on with the configuration it had.
  const before = structuredClone(configuration);
  const draft = new ConfigWriterService().write(configuration, change);
  expect(configuration).toEqual(before);
  configuration = draft.configuration;
  const pieces = allPieces();
  // These two checks follow each successful edit, so a test that calls write also proves that no
  // id occurs twice and that origins and followers agree, even if it doesn't say so.
  expect(findDuplicateIds(pieces)).toEqual([]);
  expect(findOriginInconsistencies(pieces)).toEqual([]);
  const { routes, deletedRoutes, ...parts } = draft.impactedElements;
  // Keeps the names of the parts whose flag is set. The answer reads like ['home,list', '',
  // 'globalConfig']: sorted routes, deleted routes, then the other parts.
  const flags = Object.entries(parts).flatMap(([part, isTouched]) => (isTouched ? part : []));
  return [routes.sort().join(), deletedRoutes.join(), flags.join()];
}
type ChangedParts = [routes: string, deletedRoutes: string, parts: string];

function allPieces(): StoredPiece[] {
  return collectPieces(ConfigBrowserService.inheritPerimeter(configuration));
}

/**
 * Returns the piece inside the current configuration, not a copy. Clone it before changing it, or
 * the configuration is altered before the edit begins and the snapshot in write can't notice.
 */
function find(id: string): StoredPiece {
  const found = allPieces().find(({ object }) => object.id === id);
  expect(found, id).toBeDefined();
  return found as StoredPiece;
}

/** The pieces that follow an origin. */
function targetsOf(id: string): StoredPiece[] {
  // The order is that of the configuration: followers on pages come before those in the global
  // action list. Tests that destructure the result count on this.
  return allPieces().filter(({ object }) => object.inheritData?.origin === id);
}

/**
 * Gives the real list of a piece, so a push changes that piece. Where there are no elements the
 * empty list is a detached one, and a push would be lost.
 */
const childrenOf = (piece: StoredPiece | StoredPage) =>
  (piece.object['elements'] ?? []) as StoredPiece[];
const textsOf = (pieces: StoredPiece[]) => pieces.map(({ object }) => object['text']);
/**
 * Without the second argument, children of followers that the origin doesn't have are kept.
 */
const save = (piece: StoredPiece, orphanRemove = false) =>
  write({ type: 'updateElement', elementRaw: piece, orphanRemove });

describe('pages', () => {
  beforeEach(() => use({ home: [], list: [panel('row')] }));

  // A rename reports the new route as touched and the old one as deleted, and the page keeps its
  // position: home, list becomes start, list.
  it.each<{ change: ChangeRecord; touched: ChangedParts; routes: string[] }>([
    {
      change: { type: 'addPage', pageRaw: storedPage('new') },
      touched: ['new', '', ''],
      routes: ['home', 'list', 'new'],
    },
    {
      change: { type: 'updatePage', updatePageRoute: 'home', pageRaw: storedPage('start') },
      touched: ['start', 'home', ''],
      routes: ['start', 'list'],
    },
    {
      change: { type: 'deletePage', deletePageRoute: 'home' },
      touched: ['', 'home', ''],
      routes: ['list'],
    },
  ])('of $change.type', ({ change, touched, routes }) => {
    expect(write(change)).toEqual(touched);
    expect(configuration.pages.map(({ object }) => object.route)).toEqual(routes);
  });
});

it.each([
  { name: 'launch and login page', settings: { launchPage: 'home', loginPage: 'home' } },
  { name: 'launch page', settings: { launchPage: 'home', loginPage: 'list' } },
])('a renamed page goes on being the $name', ({ settings }) => {
  use({ home: [], list: [] });
  Object.assign(configuration.globalConfig.object, settings);
  const rename = { updatePageRoute: 'home', pageRaw: storedPage('start') };
  // In both rows the launch page is home, so the settings count as touched. In the second row the
  // login page is list and has to stay so.
  expect(write({ type: 'updatePage', ...rename })).toEqual(['start', 'home', 'globalConfig']);
  expect(configuration.globalConfig.object).toMatchObject({
    launchPage: 'start',
    loginPage: settings.loginPage === 'home' ? 'start' : 'list',
  });
});

it('an expression for the launch page stays when a page is renamed', () => {
  use({ home: [] });
  // The expression deliberately reads the same as the old route, so only the flag can keep it from
  // being renamed.
  const settings = { launchPage: 'home', launchPageEvalute: true };
  Object.assign(configuration.globalConfig.object, settings);
  write({ type: 'updatePage', updatePageRoute: 'home', pageRaw: storedPage('start') });
  expect(configuration.globalConfig.object).toMatchObject(settings);
});

describe('an element', () => {
  beforeEach(() => use({ home: [panel('box', {}, panel('inner'))], list: [panel('row')] }));

  it('goes to another place, but not into itself', () => {
    const move = (id: string, parent: string) =>
      write({
        type: 'moveElement',
        moveElementId: id,
        elementRaw: find(id),
        parentElementRaw: find(parent),
      });
    // Moving inner out of box puts it at the end of the page, after box.
    expect(move('inner', 'page-home')).toEqual(['home', '', '']);
    expect(childrenOf(configuration.pages[0]).map(({ object }) => object.id)).toEqual([
      'box',
      'inner',
    ]);
    // This is allowed because inner has left box by now. It reverses the nesting, so the next
    // move, of inner into box, would put inner inside itself and must fail, as must a move
    // straight into itself.
    move('box', 'inner');
    expect(() => move('inner', 'box')).toThrow('element with id inner drop inside itself');
    expect(() => move('inner', 'inner')).toThrow('element with id inner drop inside itself');
  });

  it('is added where pieces of its kind can stand', () => {
    const add = (parent: StoredPiece) =>
      write({ type: 'addElement', parentElementRaw: parent, elementRaw: panel('new') });
    add(find('row'));
    expect(childrenOf(find('row'))).toEqual([panel('new')]);
    // This parent was never put into the configuration, so its id can't be found.
    expect(() => add(storedPiece('ActionList', 'gone'))).toThrow('Element with id gone');
  });
});

it('refuses a piece where its parent has no place for it', () => {
  use({ home: [storedPiece('ActionList', 'actions')] });
  const change = { parentElementRaw: find('actions'), elementRaw: panel('new') };
  // An action list has no field "elements", so the piece is refused instead of being stored where
  // nothing would read it.
  expect(() => write({ type: 'addElement', ...change })).toThrow(
    'No field elements in class TestActionList, cannot add new piece',
  );
});

it('copies a piece with what its parts say of each other', () => {
  const copy = copyPiece(
    panel(
      'box',
      {},
      panel('save'),
      panel('link', { actionId: 'save' }),
      panel('x', { actionId: 'y' }),
    ),
  );
  // The button-like reference to "save" points inside the copied box and has to follow the new id
  // of its copy. "y" names nothing in the box, so it stays as it is.
  const [saving, link, other] = childrenOf(copy);
  expect(link.object['actionId']).toBe(saving.object.id);
  expect(other.object['actionId']).toBe('y');
  // A new id is made of the class, a hyphen and eight lowercase letters or digits.
  expect(saving.object.id).toMatch(/^Panel-[a-z0-9]{8}$/);
});

describe('what follows an origin', () => {
  const origin: InheritData = { isOrigin: true };

  // The group and its child are marked as origins before the two followers are made. One follower
  // goes on the page list and the other into the global action list, so a change to the group on
  // home touches home, list and the global settings. The page other stays out of it until a test
  // needs a second origin.
  beforeEach(() => {
    const group = panel('group', { text: 'Group' }, panel('save', { text: 'Save', colour: 'red' }));
    setConfigPiecesChildrenIsOrigin([group], true);
    const targets = ['one', 'two'].map((id) =>
      applyOrigin(panel(id, { order: 7, text: 'Own' }), group),
    );
    const actions = storedPiece('ActionList', 'actions', { actions: [targets[1]] });
    use({ home: [group], list: [targets[0]], other: [panel('other')] }, actions);
  });

  it('is a copy with its own id and order', () => {
    const [one, two] = targetsOf('group');
    expect([one.object.id, one.object['order'], one.object['text']]).toEqual(['one', 7, 'Group']);
    // The children of the followers follow the child of the group, not the group itself, and have
    // ids of their own.
    expect(targetsOf('save').map(({ object }) => object.id)).toEqual(
      [one, two].map((target) => childrenOf(target)[0].object.id),
    );
  });

  it('takes over changed values, but for those that it has of its own', () => {
    const [one] = targetsOf('save');
    const own = structuredClone(one);
    own.object['colour'] = 'blue';
    // A false flag marks the colour as the follower's own value. Saving the follower touches only
    // its page.
    (own.object.inheritData?.fields as Record<string, boolean>)['colour'] = false;
    expect(save(own)).toEqual(['list', '', '']);

    const changed = panel('save', { text: 'Keep', colour: 'green', inheritData: origin });
    // The new text reaches both followers. The new colour reaches just the second one, as the
    // first has blue flagged as its own.
    expect(save(changed)).toEqual(['home,list', '', 'globalConfig']);
    expect(targetsOf('save').map(({ object }) => [object['text'], object['colour']])).toEqual([
      ['Keep', 'blue'],
      ['Keep', 'green'],
    ]);
    // A value that the origin no longer has disappears from the followers, too.
    expect(save(panel('save', { inheritData: origin }))[0]).toBe('home,list');
    expect(textsOf(targetsOf('save'))).toEqual([undefined, undefined]);
  });

  it('follows in what no flag speaks of, and has the flag from then on', () => {
    const [one] = targetsOf('save').map((piece) => structuredClone(piece));
    // With empty fields nothing says whether a value is inherited. The origin then changes its
    // text from Save to Keep and leaves the colour red, so only the text gets a flag.
    one.object.inheritData = { origin: 'save', fields: {} };
    save(one);
    save(panel('save', { text: 'Keep', colour: 'red', inheritData: origin }));
    const [{ object }] = targetsOf('save');
    expect([object['text'], object.inheritData?.fields]).toEqual(['Keep', { text: true }]);
  });

  it('gets the children that its origin gains, once, with what they say of each other', () => {
    const group = structuredClone(find('group'));
    childrenOf(group).push(panel('link', { text: 'Link', actionId: 'save' }));
    save(group);
    // The second save changes nothing and must not add the link again, which is why no further
    // children may turn up below.
    save(find('group'));
    for (const target of targetsOf('group')) {
      const [saving, link, ...others] = childrenOf(target);
      // The link in a follower has to name the copy of the save panel beside it, not the one in
      // the origin.
      expect(link.object['actionId']).toBe(saving.object.id);
      expect(others).toEqual([]);
    }
    expect(find('link').object.inheritData?.isOrigin).toBe(true);
  });

  it.each<{ orphanRemove: boolean; left: unknown[] }>([
    { orphanRemove: false, left: ['Save', 'Own child'] },
    { orphanRemove: true, left: [] },
  ])('keeps what its origin lost or never had unless told otherwise', ({ orphanRemove, left }) => {
    write({
      type: 'addElement',
      parentElementRaw: find('one'),
      elementRaw: panel('own', { text: 'Own child' }),
    });
    // The group is saved without its children. By default the follower keeps both its copy of
    // save, which then follows nothing, and the child that it had of its own. With orphanRemove
    // both go, even the one that never came from the origin.
    save({ class: 'Panel', object: { id: 'group', inheritData: origin } }, orphanRemove);
    expect(textsOf(childrenOf(find('one')))).toEqual(left);
    expect(targetsOf('save')).toEqual([]);
  });

  it('keeps the one action list of its own, or gets that of its origin', () => {
    const list = (id: string) => storedPiece('ActionList', id);
    const one = structuredClone(find('one'));
    save({ ...one, object: { ...one.object, actionList: list('own') } });
    const group = structuredClone(find('group'));
    group.object['actionList'] = list('shared');
    save(group);
    // There is room for one action list only, so the follower's own one wins over that of the
    // origin. The save with orphanRemove below replaces it, and then both followers have a list
    // that follows "shared".
    expect((find('one').object['actionList'] as StoredPiece).object.id).toBe('own');
    save(find('group'), true);
    const origins = targetsOf('shared').map((piece) => piece.object.inheritData?.origin);
    expect(origins).toEqual(['shared', 'shared']);
  });

  it('stays where it is while a child moves within its origin', () => {
    const inner = panel('inner');
    write({ type: 'addElement', parentElementRaw: find('group'), elementRaw: inner });
    const move = { moveElementId: 'save', elementRaw: find('save') };
    write({ type: 'moveElement', parentElementRaw: find('inner'), ...move });
    save(find('group'), true);
    // The saved panel went into inner within the group, but it still belongs to the group. So
    // orphanRemove must not take its copies away, and the follower still has two direct children,
    // save and inner.
    expect(targetsOf('save')).toHaveLength(2);
    expect(childrenOf(find('one'))).toHaveLength(2);
  });

  it.each<{ behavior: DeleteBehavior; left: number }>([
    { behavior: 'setNoOrigin', left: 1 },
    { behavior: 'remove', left: 0 },
  ])('is handled with "$behavior" when its origin is deleted', ({ behavior, left }) => {
    const deletion = { type: 'deleteElement', elementRaw: find('group') } as const;
    // The refusal leaves the configuration as it was, so the same deletion can be tried again with
    // the behaviour of the row.
    expect(() => write({ ...deletion, deleteBehavior: 'shouldNotHaveTargets' })).toThrow(
      "configPiece group has targets and that's not authorized",
    );
    const touched = write({ ...deletion, deleteBehavior: behavior });
    expect(touched).toEqual(['home,list', '', 'globalConfig']);
    // Looks at the page list, where the first follower stands: it stays there without an origin,
    // or is removed. Either way its page and the global settings are touched.
    expect(childrenOf(configuration.pages[1])).toHaveLength(left);
    expect(targetsOf('group')).toEqual([]);
  });

  it.each<DeleteBehavior>(['setNoOrigin', 'remove'])(
    'lets an origin that stands in it be deleted with "%s"',
    (deleteBehavior) => {
      const move = { moveElementId: 'group', elementRaw: find('group') };
      // The group now stands inside its own follower. With "remove" the follower goes and takes
      // the origin along, so the deletion has to cope with the two being nested.
      write({ type: 'moveElement', parentElementRaw: find('one'), ...move });
      save(find('group'), true);
      write({ type: 'deleteElement', elementRaw: find('group'), deleteBehavior });
      expect(targetsOf('group')).toEqual([]);
    },
  );

  it('names itself where its origin does', () => {
    // The link names the group around it. In the follower that has to become the id of the
    // follower, "target", although the follower keeps its id and gets no new one.
    const group = panel('own', {}, panel('link', { actionId: 'own' }));
    const [link] = childrenOf(applyOrigin(panel('target'), group));
    expect(link.object['actionId']).toBe('target');
  });

  it('gets what its origin gains while the page around that is saved', () => {
    const page = structuredClone(configuration.pages[0]);
    // The change sits two levels down, in the first element of the page, while the piece being
    // saved is the page. The followers of the group must get the new panel all the same.
    childrenOf(childrenOf(page)[0]).push(panel('new', { text: 'New' }));
    save(page);
    expect(textsOf(childrenOf(find('one')))).toEqual(['Save', 'New']);
  });

  it.each<'updatePage' | 'globalConfig'>(['updatePage', 'globalConfig'])(
    'follows an action that is saved together with what holds it: %s',
    (type) => {
      const action = panel('action', { text: 'Old', inheritData: origin });
      const actionList = storedPiece('ActionList', 'list', { actions: [action] });
      const follower = applyOrigin(panel('follower'), action);
      const pages = [storedPage('home'), storedPage('list', { elements: [follower] })];
      useConfiguration(pages, type === 'globalConfig' ? actionList : []);
      configuration = StaticConfig.getWholeConfig();
      const newAction = panel('action', { text: 'New', inheritData: origin }, panel('added'));
      const newList = storedPiece('ActionList', 'list', { actions: [newAction] });
      const pageRaw = storedPage('home', { actionList: newList });
      const newGlobalConfig = structuredClone(configuration.globalConfig);
      newGlobalConfig.object.actionList = newList;
      // The old list belongs either to the page home or to the settings, depending on the row. For
      // globalConfig the second argument is false, and Object.assign then adds nothing.
      Object.assign(pages[0].object, type === 'updatePage' && { actionList });

      // One record carries the fields of both edits, and the handler reads only those of its own
      // type.
      write({ type, updatePageRoute: 'home', pageRaw, newGlobalConfig });
      expect(find('follower').object['text']).toBe('New');
      expect(childrenOf(find('follower'))).toEqual([expect.anything()]);
      // Together with the line above, this shows that the only child of the follower is the copy
      // of the panel that the action gained.
      expect(targetsOf('added')).toEqual(childrenOf(find('follower')));
    },
  );

  it('is free once the page of its origin is gone', () => {
    // Neither list nor the settings lost a piece. They are touched because the followers in them
    // are freed, and these keep the values they had taken over.
    expect(write({ type: 'deletePage', deletePageRoute: 'home' })).toEqual([
      'list',
      'home',
      'globalConfig',
    ]);
    expect(textsOf([find('one')])).toEqual(['Group']);
  });

  it('is free once its origin follows another one', () => {
    // The new origin has no text, yet the former followers keep "Group": they are released with
    // their values and don't pass on to the new origin.
    save(applyOrigin(find('group'), find('other')));
    expect(textsOf([find('one'), find('two')])).toEqual(['Group', 'Group']);
    expect(targetsOf('group')).toEqual([]);
  });

  it('leaves with its mark the parts that have no name of their own', () => {
    const named = panel('named', { inheritData: { isOrigin: true, originLabel: 'Named' } });
    const group = panel('group', { inheritData: origin }, panel('part'), named);
    use({ home: [group] });
    save(group);
    // The first save handed the mark of the group down to its part. When the group gives up its
    // mark, the part loses it again, while the panel with a label of its own stays an origin.
    expect(find('part').object.inheritData?.isOrigin).toBe(true);
    const { inheritData, ...values } = structuredClone(find('group')).object;
    save({
      class: 'Panel',
      object: { ...values, inheritData: { ...inheritData, isOrigin: false } },
    });
    expect(['part', 'named'].map((id) => find(id).object.inheritData?.isOrigin)).toEqual([
      false,
      true,
    ]);
  });

  it('marks an origin that nobody had marked, on its page', () => {
    const other = applyOrigin(panel('one'), find('other'));
    // The page other is touched as well, because the new origin there had no mark yet and gets
    // one.
    expect(save(other)).toEqual(['list,other', '', '']);
  });
});

describe('a style class', () => {
  beforeEach(() => {
    // The odd style text checks whole words and spacing: both "red" are replaced, while "redder"
    // and the double space stay. The page list uses just "redder", so it must not count as
    // touched.
    use({
      home: [panel('a', { style: 'red redder  red' })],
      list: [panel('b', { style: 'redder' })],
    });
    const record = (className: string) => ({ className, properties: {} });
    configuration.css = { red: record('red'), blue: record('blue') };
  });

  it('is renamed in its place and wherever it is used', () => {
    const rename = { oldClassName: 'red', newClassName: 'pink' };
    expect(write({ type: 'renameCssClass', ...rename })).toEqual(['home', '', 'css']);
    expect(find('a').object['style']).toBe('pink redder  pink');
    // The entry is renamed in its place, so pink stands before blue. Only the key changes;
    // className in the record still says red.
    expect(
      Object.entries(configuration.css).map(([key, { className }]) => [key, className]),
    ).toEqual([
      ['pink', 'red'],
      ['blue', 'blue'],
    ]);
  });

  it('is renamed in the style sheets of the project, too', () => {
    // The class occurs before a combinator and before a pseudo-class. Names that merely begin with
    // it, .red-dark and .reddish, must stay.
    const sheet = (name: string) => `.${name} > b, a.${name}:hover{} .red-dark{} .reddish{}`;
    const texts = (web: string) => ({ web, android: '', ios: '' });
    configuration.globalConfig.object.globalCss = texts(sheet('red'));
    const rename = { oldClassName: 'red', newClassName: 'pink' };
    expect(write({ type: 'renameCssClass', ...rename })[2]).toContain('globalConfig');
    expect(configuration.globalConfig.object.globalCss).toEqual(texts(sheet('pink')));
  });

  it('is deleted, and its uses stay', () => {
    // No route is reported, since the pieces that name the class are left alone.
    expect(write({ type: 'deleteCssClass', deletedClassName: 'red' })).toEqual(['', '', 'css']);
    expect(Object.keys(configuration.css)).toEqual(['blue']);
  });
});

it('changes the parts that hold no pieces', () => {
  use({ home: [] });
  const logo = { name: 'logo', assetName: 'a.png' };
  const write1 = (change: ChangeRecord) => write(change)[2];
  expect(write1({ type: 'addAsset', newAsset: logo })).toBe('assets');
  write1({ type: 'assetChangeName', changeNameAsset: { ...logo, name: 'sign' } });
  expect(configuration.assets).toEqual([{ ...logo, name: 'sign' }]);
  // The asset is called sign by now, and the deletion still passes the old name. It works because
  // assetName alone decides.
  write1({ type: 'deleteAsset', deletedAsset: logo });
  expect(configuration.assets).toEqual([]);
  const french = { newTranslationLocale: 'fr', newTranslation: { hello: 'Salut' } };
  expect(write1({ type: 'translations', ...french })).toBe('translations');
  expect(configuration.translations).toEqual({ fr: { hello: 'Salut' } });
});

it('offers named origins of the same kind, but for the piece and what stands in it', () => {
  const named = { isOrigin: true, originLabel: 'Group' };
  const inner = panel('inner', { inheritData: named });
  // Each panel on list misses one condition: the first has no label and the second is a follower,
  // not an origin. The action list has a label and the mark, but is of another kind.
  use({
    home: [panel('box', { inheritData: named }, inner), panel('a', { inheritData: named })],
    list: [
      panel('unnamed', { inheritData: { isOrigin: true } }),
      panel('target', { inheritData: { ...named, isOrigin: false, origin: 'a' } }),
      storedPiece('ActionList', 'actions', { inheritData: named }),
    ],
  });
  const idsFor = (id: string) => getPotentialOrigins(find(id)).map(({ object }) => object.id);
  // The box is offered neither itself nor inner, which stands in it. The lookups are given no
  // configuration, so they rely on the one that use installed.
  expect([idsFor('box'), idsFor('a')]).toEqual([['a'], ['box', 'inner']]);
  expect(findTargetsByOriginId('a').map(({ object }) => object.id)).toEqual(['target']);
});
