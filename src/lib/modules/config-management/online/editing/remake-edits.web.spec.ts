/*
 * Checks how edits that a designer has made on one configuration are made again on a branch that
 * others changed meanwhile. A small helper plays the people: it applies changes through the real
 * writer and records each as a pending commit, so a test usually lets two of them diverge from
 * equal starts and hands the commits of one to remakeEdits together with the configuration of the
 * other. The tests then compare the resulting tree, styles and settings, the questions where both
 * changed the same, and the failures of edits that have to wait. Commits that were pushed or
 * dropped before are passed as `known`, and choices of the designer as `answers`.
 */
import { getImpactedConfig } from '#lib/config-management/online/commit-to-save';
import { findInconsistency } from '#lib/config-management/online/consistency-gate';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type { ProjectConfiguration, StoredPage, StoredPiece } from '#lib/documents/config-document';
import type { ChangeRecord } from './change-record';
import { completeSettings } from './complete-settings';
import { ConfigWriterService } from './config-writer.service';
import { describeEdit } from './describe-edit';
import { reComputeOrders } from './edit-pieces';
import { createImpactedElements } from './impacted-elements';
import { applyOrigin, setConfigPiecesChildrenIsOrigin } from './inheritance';
import type { Migration } from './migrations/change-pieces';
import { MIGRATIONS } from './migrations/migrations';
import { describeSent } from './lost-edits';
import { runMigration } from './migrations/run-migration';
import { remakeEdits } from './remake-edits';

// Stands outside of the describe blocks, so it runs before the loose tests at the end as well as
// before the grouped ones.
beforeEach(registerTestKinds);

/** Somebody who edits a version, and remembers what was done. */
class Designer {
  /**
   * Only the reference is readonly. Tests add what describeSent returns to these commits, or empty
   * the list after a setup so that only the later edits are made again.
   */
  readonly edits: PendingCommit[] = [];

  /**
   * Public and replaced as a whole by each edit. Tests also set it from outside, to put styles in
   * before a write or to start over while the recorded edits stay.
   */
  constructor(public configuration: ProjectConfiguration) {}

  /**
   * Writes the change, records it as a commit and only then moves on to the new configuration. The
   * default of `saved` is taken when the call begins, so it is the state before the edit, and
   * describeEdit needs that state to tell what this edit itself changed. A caller passes another
   * one when `this.configuration` was prepared for the write already.
   */
  edit(change: ChangeRecord, saved = this.configuration): this {
    const { configuration, impactedElements } = new ConfigWriterService().write(
      this.configuration,
      change,
    );
    // Has to come before the impact is cut out below, so that the commit records the numbers that
    // the elements have after the edit and not a passing one like 1.1 or -1.
    configuration.pages.forEach(({ object }) => reComputeOrders(object.elements));
    // A copy, since the commit has to keep what was true at this moment while the configuration
    // lives on and is worked on by later edits. The description below is cloned for the same
    // reason.
    const impactedConfig = structuredClone(getImpactedConfig(impactedElements, configuration));
    // Ids count from '1' in the order of the edits. Tests name a failed edit by this id, so the
    // second edit is '2' although it has index 1 in the list.
    this.edits.push({
      id: `${this.edits.length + 1}`,
      branchName: 'dev',
      bases: {},
      impactedConfig,
      ...structuredClone(describeEdit(change, impactedConfig, saved)),
    });
    this.configuration = configuration;
    return this;
  }

  /** Changes values of an element. */
  set(id: string, values: object): this {
    // The copy keeps the element in the current configuration as it was, for that is what the edit
    // is compared with. Object.assign is shallow: a given `elements` list replaces the whole old
    // one, so children that it leaves out are gone from the element.
    const elementRaw = structuredClone(find(this.configuration, id));
    Object.assign(elementRaw.object, values);
    return this.edit({ type: 'updateElement', elementRaw, orphanRemove: false });
  }

  /**
   * The parent can be a page too, under an id like 'page-home'. Where the element lands depends on
   * its `order`: 1.1 puts it right behind the one with 1.
   */
  add(parent: string, elementRaw: StoredPiece): this {
    const parentElementRaw = find(this.configuration, parent);
    return this.edit({ type: 'addElement', parentElementRaw, elementRaw });
  }

  /**
   * An order of -1 lies before the first element, which has 0, so a move without a given order
   * puts the element in front. With 0.5 it would stand between the first and the second one.
   */
  move(id: string, parent: string, order = -1): this {
    const elementRaw = structuredClone(find(this.configuration, id));
    Object.assign(elementRaw.object, { order });
    const parentElementRaw = find(this.configuration, parent);
    return this.edit({ type: 'moveElement', moveElementId: id, elementRaw, parentElementRaw });
  }

  /**
   * With 'shouldNotHaveTargets'. Tests that delete an origin which others follow build the change
   * themselves, with 'setNoOrigin'.
   */
  delete(id: string): this {
    const elementRaw = find(this.configuration, id);
    return this.edit({ type: 'deleteElement', elementRaw, deleteBehavior: 'shouldNotHaveTargets' });
  }

  /**
   * Looks the page up by the id made from its route, so it works only while the page still has an
   * id of that form. A page with an id like 'own' has to be addressed by that id instead.
   */
  page(route: string, values: object): this {
    const pageRaw = structuredClone(find(this.configuration, `page-${route}`)) as StoredPage;
    Object.assign(pageRaw.object, values);
    return this.edit({ type: 'updatePage', updatePageRoute: route, pageRaw });
  }
}

/**
 * Leaves out the `elements` key when there are no children, instead of storing an empty list.
 * Otherwise such a panel would differ from one without the key, and an update with it would carry
 * an empty list of children.
 */
const panel = (id: string, values: object = {}, ...elements: StoredPiece[]) =>
  storedPiece('Panel', id, { ...values, ...(elements.length > 0 && { elements }) });

/**
 * Searches the pages, the pages' pieces and the global action list, and returns the piece itself,
 * not a copy: tests prepare a configuration by changing what they get here. The cast hides that an
 * unknown id gives undefined, so a wrong id shows up only when its `object` is read.
 */
function find(configuration: ProjectConfiguration, id: string): StoredPiece {
  const { pages, globalConfig } = configuration;
  const pieces = collectPieces([...pages, globalConfig.object.actionList]);
  return pieces.find(({ object }) => object.id === id) as StoredPiece;
}

/** Ids and texts of a page, with those inside in brackets. */
function outline(pieces: StoredPiece[] = []): string {
  // Works from the inside out: the children become text first, and empty text is falsy, so an
  // element without children gets no brackets. A panel 'box' with the text 'mine' around 'b' gives
  // 'box:mine(b)', and siblings are joined by a blank in the order of the list.
  return pieces
    .map(({ object: { id, text, elements } }) => {
      const inner = outline(elements as StoredPiece[]);
      return `${id}${text ? `:${text}` : ''}${inner && `(${inner})`}`;
    })
    .join(' ');
}

/**
 * A function rather than a constant, so that each call builds new objects and two designers who
 * call it share nothing. The start reads 'a:a box(b) c' on the page home and 'd' on the page list,
 * which the expected outlines below are to be compared with.
 */
const begin = (): ProjectConfiguration => {
  const numbered = (...elements: StoredPiece[]) => {
    // Gives the top elements of a page the orders 0, 1, 2 by their position before reComputeOrders
    // goes over them. Fractions in the tests count on that: on the page home, 0.5 lies between 'a'
    // and 'box', and 1.1 between 'box' and 'c'.
    reComputeOrders(
      elements.map((piece, order) => Object.assign(piece, { object: { ...piece.object, order } })),
    );
    return { elements };
  };
  return {
    globalConfig: { class: 'ProjectGlobalConfig', object: { actionList: [] } },
    pages: [
      storedPage(
        'home',
        numbered(panel('a', { text: 'a' }), panel('box', {}, panel('b')), panel('c')),
      ),
      storedPage('list', numbered(panel('d'))),
    ],
    tests: null,
    translations: {},
    css: {},
    assets: [],
  };
};

describe('an edit that is made again', () => {
  it.each<{
    name: string;
    mine: (designer: Designer) => unknown;
    theirs: (designer: Designer) => unknown;
    /**
     * The expected outline of each page by its route. All pages have to be listed, since the whole
     * object is compared.
     */
    pages: Record<string, string>;
    /**
     * Expected questions in their order: only the id where a whole element or page is in question,
     * otherwise the place and then both values, all joined by blanks.
     */
    asks?: string[];
    /**
     * Message of the one edit that is expected to fail. Without it the test demands that there are
     * no failures at all.
     */
    waits?: string;
  }>([
    {
      name: 'keeps what others changed in the same element',
      mine: (own) => own.set('a', { text: 'mine' }),
      theirs: (other) => other.set('a', { colour: 'red' }).set('c', { text: 'theirs' }),
      pages: { home: 'a:mine box(b) c:theirs', list: 'd' },
    },
    {
      name: 'finds its element wherever it stands by now, also inside of another',
      // The first edit changes 'b' only as a child inside its box, not by its own id. After
      // somebody moved 'b' to the other page, its text has to arrive there all the same, and the
      // new child has to follow.
      mine: (own) =>
        own.set('box', { elements: [panel('b', { text: 'mine' })] }).add('b', panel('new')),
      theirs: (other) => other.move('b', 'page-list'),
      pages: { home: 'a:a box c', list: 'b:mine(new) d' },
    },
    {
      name: 'asks about what both changed, and shows the own value until then',
      // Two own edits of the same value lead to one question. It names the newest own value,
      // 'newer', and not the 'mine' in between, which nobody would choose any more.
      mine: (own) => own.set('a', { text: 'mine' }).set('a', { text: 'newer' }),
      theirs: (other) => other.set('a', { text: 'theirs' }),
      pages: { home: 'a:newer box(b) c', list: 'd' },
      asks: ['a object text newer theirs'],
    },
    {
      name: 'puts an element behind its neighbour, or the one before that',
      // The order 1.1 puts the new panel behind 'box'. That neighbour is deleted on the other
      // side, so the panel goes behind 'a', the one before it. The number alone would not do, as
      // the other panel in front has shifted the positions.
      mine: (own) => own.add('page-home', panel('new', { order: 1.1 })).move('c', 'page-list', 5),
      theirs: (other) => other.delete('box').add('page-home', panel('other', { order: -1 })),
      pages: { home: 'other a:a new', list: 'd c' },
    },
    {
      name: 'asks before it deletes what somebody changed, and before it brings back what somebody deleted',
      // Both directions of the same conflict in one case. Until there is an answer the result
      // shows what the designer did: 'a' is gone and 'c' is back with his text.
      mine: (own) => own.delete('a').set('c', { text: 'mine' }),
      theirs: (other) => other.set('a', { text: 'theirs' }).delete('c'),
      pages: { home: 'box(b) c:mine', list: 'd' },
      asks: ['a', 'c'],
    },
    {
      name: 'leaves out of an element that comes back what stands elsewhere by now',
      // The page edit carries the whole box with 'b' in it. As 'b' stands on the other page by
      // now, bringing the box back unchanged would give two elements with the same id, so it
      // returns empty.
      mine: (own) => own.page('home', { elements: [panel('box', { text: 'mine' }, panel('b'))] }),
      theirs: (other) => other.move('b', 'page-list').delete('box'),
      pages: { home: 'box:mine', list: 'b d' },
      asks: ['box'],
    },
    {
      name: 'adds no second one when its element stands elsewhere already',
      // Ids have to stay unique over all pages. The panel 'new' is on the page list already, so
      // the box does not get another, and the text from there stays.
      mine: (own) => own.set('box', { elements: [panel('b'), panel('new')] }),
      theirs: (other) => other.add('page-list', panel('new', { text: 'theirs', order: -1 })),
      pages: { home: 'a:a box(b) c', list: 'new:theirs d' },
    },
    {
      name: 'asks nothing when both deleted the same in the end',
      // The first two edits would bring 'c' and 'box' back if each were judged alone. Since later
      // own edits delete both again, there is nothing left to decide.
      mine: (own) =>
        own.set('c', { text: 'mine' }).add('box', panel('new')).delete('c').delete('box'),
      theirs: (other) => other.delete('c').delete('box'),
      pages: { home: 'a:a', list: 'd' },
    },
    {
      name: 'brings back what somebody deleted around its element, but for what is elsewhere by now',
      // 'b' was moved to the page list, and then both its old box and that page were deleted. It
      // comes back in the box, where the own edit knew it, so the page list returns with 'd' alone
      // and not with a second 'b'.
      mine: (own) => own.add('b', panel('new')).add('d', panel('newer')),
      theirs: (other) =>
        other
          .move('b', 'page-list')
          .delete('box')
          .edit({ type: 'deletePage', deletePageRoute: 'list' }),
      pages: { home: 'a:a box(b(new)) c', list: 'd(newer)' },
      asks: ['box', 'page-list'],
    },
    {
      name: 'waits when it makes no sense any more, and hinders no other',
      // Others put 'box', and 'b' with it, into 'a'. Moving 'a' into 'b' would now make a circle,
      // so that edit is left out and reported, while the text of 'c' is still set.
      mine: (own) => own.move('a', 'b').set('c', { text: 'mine' }),
      theirs: (other) => other.move('box', 'a'),
      pages: { home: 'a:a(box(b)) c:mine', list: 'd' },
      waits: 'element with id a drop inside itself',
    },
    {
      name: 'finds its page when somebody made another kind of it',
      // The page gets another id on the other side but keeps its route, so the own edit has to
      // find it by the route although the id 'page-home' is gone.
      mine: (own) => own.page('home', { style: 'red' }).set('a', { text: 'mine' }),
      theirs: (other) =>
        other.page('home', { id: 'other', pageType: 'PageModal' }).set('c', { text: 'theirs' }),
      pages: { home: 'a:mine box(b) c:theirs', list: 'd' },
    },
    {
      name: 'follows its page under another name, and gives a new page a free one',
      // Others renamed home to 'start', which is also the route of the page that the designer
      // adds. The old page keeps 'start' with its edits, the added one becomes 'start-2', and the
      // panel meant for the added page has to land there and not on the page that now has the
      // route.
      mine: (own) =>
        own
          .page('home', { style: 'red' })
          .set('a', { text: 'mine' })
          .edit({ type: 'addPage', pageRaw: storedPage('start', { id: 'own' }) })
          .add('own', panel('new')),
      theirs: (other) => other.page('home', { route: 'start' }),
      pages: { start: 'a:mine box(b) c', list: 'd', 'start-2': 'new' },
    },
  ])('$name', ({ mine, theirs, pages, asks = [], waits }) => {
    const [own, other] = [new Designer(begin()), new Designer(begin())];
    mine(own);
    theirs(other);
    // Taken before the edits are made again, to prove below that remakeEdits builds a new
    // configuration and leaves the one it was given untouched.
    const before = structuredClone(other.configuration);
    const remade = remakeEdits(other.configuration, own.edits);
    const shown = remade.configuration.pages.map(({ object }) => [
      object.route,
      outline(object.elements),
    ]);
    expect(Object.fromEntries(shown)).toEqual(pages);
    expect(other.configuration).toEqual(before);
    expect([...remade.failures.values()]).toEqual(waits ? [waits] : []);
    expect(findInconsistency(remade.configuration)).toBeNull();
    // Turns each question into one line. For the place a, object, text with the values newer and
    // theirs this gives 'a object text newer theirs', while a place with a single part gives just
    // that part.
    expect(
      remade.questions.map(({ place, ...values }) =>
        place.length > 1 ? [...place, values.mine, values.theirs].join(' ') : place[0],
      ),
    ).toEqual(asks);
  });
});

describe('settings, styles and texts', () => {
  // Completes the settings on both sides of the comparison: the new ones are the completed ones
  // plus `values`, and the state passed as saved has the completed ones too. So only `values`
  // count as changed by the designer, and filled-in defaults cannot clash with what others stored.
  const settings = (designer: Designer, values: object) => {
    // A save stores all defaults, which the branch may lack.
    const globalConfig = completeSettings(designer.configuration.globalConfig);
    const object = { ...globalConfig.object, ...values };
    return designer.edit(
      { type: 'globalConfig', newGlobalConfig: { ...globalConfig, object } },
      { ...designer.configuration, globalConfig },
    );
  };
  // One createTable migration for each id, with the id as the table name, so different ids never
  // create the same table twice.
  const database = (...ids: string[]) => {
    const migrations = ids.map((id) => [
      id,
      { id, type: 'createTable', tableName: id, fields: [] },
    ]);
    const object = { tables: {}, migrations: Object.fromEntries(migrations) };
    return { databaseManager: { class: 'DatabaseManager', object } };
  };
  // The change itself names only a page and carries no styles, so they are put into the
  // configuration before the write. The earlier state has to be passed along, because the default
  // would already hold the new styles and the edit would look as if it changed none. The given
  // `css` replaces all classes, not just those it names.
  const styles = (designer: Designer, css: ProjectConfiguration['css']) => {
    const saved = designer.configuration;
    designer.configuration = { ...saved, css };
    return designer.edit(
      { type: 'updatePageAndStyle', updatePageRoute: 'home', pageRaw: saved.pages[0] },
      saved,
    );
  };
  // The class name inside is 'title' whatever key the style is stored under. That is why a few
  // expectations below set `className` again.
  const style = (...values: [string, string][]) => ({
    className: 'title',
    properties: Object.fromEntries(
      values.map(([propertyName, webValue]) => [propertyName, { propertyName, webValue }]),
    ),
  });

  it('of two designers are all kept', () => {
    const [own, other] = [new Designer(begin()), new Designer(begin())];
    // Both sides create table '1' and each adds others. The result has to hold every migration
    // once: '1' and '3' with '1', '2' and '4' give '1' to '4'.
    settings(own, { launchPage: 'home', transparentStatusBar: true, ...database('1', '3') });
    styles(own, { title: style(['color', 'red']), own: style() });
    settings(other, { loginPage: 'list', ...database('1', '2', '4') });
    styles(other, { title: style(['width', '1']) });
    const { configuration, questions } = remakeEdits(other.configuration, own.edits);
    const { databaseManager, ...others } = configuration.globalConfig.object;
    expect(others).toMatchObject({
      launchPage: 'home',
      loginPage: 'list',
      transparentStatusBar: true,
    });
    expect(Object.keys(databaseManager?.object.migrations ?? {})).toEqual(['1', '2', '3', '4']);
    expect(configuration.css).toEqual({
      title: style(['width', '1'], ['color', 'red']),
      own: style(),
    });
    expect(questions).toEqual([]);
    // Also where nobody has stored the defaults yet.
    expect(remakeEdits(begin(), own.edits).questions).toEqual([]);
  });

  it('of a dropped edit do not come back with a later one', () => {
    const own = new Designer(begin());
    styles(own, { title: style(['color', 'red']) });
    styles(own, { title: style(['color', 'red'], ['width', '1']) });
    // Only the second edit is made again, but `known` has both. Its stored style contains the red
    // of the first edit as well, so taking the class as a whole would bring the red back. What
    // belongs to the second edit is only the width.
    const { configuration } = remakeEdits(begin(), own.edits.slice(1), { known: own.edits });
    expect(configuration.css).toEqual({ title: style(['width', '1']) });
  });

  it('go to the class that they were made for when its new name is dropped', () => {
    const own = new Designer({ ...begin(), css: { title: style() } });
    const rename = (oldClassName: string, newClassName: string) =>
      own.edit({ type: 'renameCssClass', oldClassName, newClassName });
    rename('title', 'heading');
    styles(own, { heading: style(['color', 'red']) });
    // Reads the edits anew at each call. The first call makes only the style edit, which falls
    // back to 'title' because the renaming before it is left out. The second also has the renaming
    // from 'heading' to 'first', which then has to start from 'title' too.
    const remake = () =>
      remakeEdits({ ...begin(), css: { title: style() } }, own.edits.slice(1), {
        known: own.edits,
      }).configuration.css;
    expect(remake()).toEqual({ title: style(['color', 'red']) });
    rename('heading', 'first');
    expect(remake()).toEqual({ first: style(['color', 'red']) });
  });

  it('go to the class that they were made for when its new name was pushed before them', () => {
    const own = new Designer({ ...begin(), css: { title: style() } });
    styles(own, { title: style(['color', 'red']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'heading' });
    own.edit({ type: 'renameCssClass', oldClassName: 'heading', newClassName: 'first' });
    // Both renamings count as pushed, only the style edit is still open. It speaks of 'title',
    // which the branch knows as 'first', so the name has to be followed over two steps.
    const known = own.edits.map((edit, index) =>
      index > 0 ? { ...edit, settled: 'pushed' as const } : edit,
    );
    const branch = { ...begin(), css: { first: { ...style(), className: 'first' } } };
    const { configuration, questions } = remakeEdits(branch, known.slice(0, 1), { known });
    expect(configuration.css).toEqual({
      first: { ...style(['color', 'red']), className: 'first' },
    });
    expect(questions).toEqual([]);
  });

  it('keep the newest name, whichever was pushed first', () => {
    const own = new Designer({ ...begin(), css: { title: style() } });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'first' });
    own.edit({ type: 'renameCssClass', oldClassName: 'first', newClassName: 'second' });
    // The later renaming reached the branch before the earlier one. Making the earlier one now
    // must neither turn 'second' back into 'first' nor fail because 'title' is gone.
    const known = own.edits.with(1, { ...own.edits[1], settled: 'pushed' });
    const branch = { ...begin(), css: { second: style() } };
    const { configuration, failures } = remakeEdits(branch, known.slice(0, 1), { known });
    expect([Object.keys(configuration.css), failures]).toEqual([['second'], new Map()]);
  });

  it('leave a newer class alone that is called like one that was dropped', () => {
    const own = new Designer(begin());
    styles(own, { title: style(['color', 'red']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'older' });
    // Starts over with the same list of edits. From here on 'title' means a second, unrelated
    // class, so a renaming cannot be matched by the name alone: the open one belongs to the
    // dropped 'title' and must not touch 'newer', which came from the later one.
    own.configuration = begin();
    styles(own, { title: style(['color', 'blue']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'newer' });
    const settled = ['dropped', undefined, 'pushed', 'pushed'] as const;
    const known = own.edits.map((edit, index) => ({ ...edit, settled: settled[index] }));
    const branch = { ...begin(), css: { newer: style(['color', 'blue']) } };
    const { configuration, failures } = remakeEdits(branch, known.slice(1, 2), { known });
    expect(configuration).toEqual(branch);
    expect([...failures.values()]).toEqual([
      "La classe title n'existe pas sans le commit qui l'ajoute",
    ]);
  });

  it('go to the class that they were made for when somebody else gave it another name', () => {
    const title = style(['color', 'red']);
    const version = { ...begin(), css: { title } };
    // The style attribute of a page and of an element names classes, in the second case together
    // with another one. A renaming by others has to reach both, and of 'wide title' only the
    // second word changes.
    version.pages[0].object.style = 'title';
    const [own, other] = [new Designer(version), new Designer(version)];
    own.set('d', { style: 'wide title' });
    styles(own, { title: style(['color', 'blue']) });
    other.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'heading' });
    const { configuration, questions } = remakeEdits(other.configuration, own.edits);
    expect(configuration.css).toEqual({ heading: style(['color', 'blue']) });
    expect(['page-home', 'd'].map((id) => find(configuration, id).object.style)).toEqual([
      'heading',
      'wide heading',
    ]);
    expect(questions).toEqual([]);
  });

  it('wait when somebody else gave their class another name', () => {
    const version = { ...begin(), css: { title: style() } };
    // Both rename the same class, each to a name of their own. The name on the branch wins and the
    // own renaming waits with a message, as there is no 'title' left to rename.
    const [own, other] = ['own', 'other'].map((newClassName) =>
      new Designer(version).edit({ type: 'renameCssClass', oldClassName: 'title', newClassName }),
    );
    const { configuration, failures } = remakeEdits(other.configuration, own.edits);
    expect(Object.keys(configuration.css)).toEqual(['other']);
    expect([...failures.values()]).toEqual(["La classe title n'existe plus"]);
  });

  it.each([
    { settled: 'pushed', name: 'heading' },
    { settled: 'dropped', name: 'title' },
  ] as const)('get a new class with the name that it has once another is $settled', (expected) => {
    const own = new Designer(begin());
    styles(own, { title: style(['color', 'red']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'heading' });
    styles(own, { heading: style(['color', 'blue']) });
    const { settled, name } = expected;
    const known = own.edits.with(1, { ...own.edits[1], settled });
    // The edits before and after the renaming are made alone on a branch that has neither. Both
    // have to create the class under the same name, 'heading' if the renaming was pushed and
    // 'title' if it was dropped, or they would end up as two classes.
    for (const edit of [known[0], known[2]]) {
      const { configuration } = remakeEdits(begin(), [edit], { known });
      expect(Object.keys(configuration.css)).toEqual([name]);
    }
  });

  it('are made on an older version that has none yet, each without the other', () => {
    const version = { ...begin(), css: undefined } as object as ProjectConfiguration;
    const own = new Designer(version);
    styles(own, { own: style(['color', 'red']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'heading' });
    // Tries all edits together and then each on its own, on a version where `css` is undefined
    // instead of an empty object. None of them may fail, whichever comes first.
    for (const edits of [own.edits, ...own.edits.map((edit) => [edit])]) {
      expect(remakeEdits(version, edits, { known: own.edits }).failures).toEqual(new Map());
    }
  });

  it('are asked about with the newest value, also when their class got another name since', () => {
    // Builds both designers in the same way with one colour each, so the two differ in nothing but
    // the value.
    const [own, other] = ['red', 'blue'].map((color) =>
      styles(new Designer({ ...begin(), css: { title: style() } }), {
        title: style(['color', color]),
      }),
    );
    styles(own, { title: style(['color', 'green']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'own' });
    const { questions } = remakeEdits(other.configuration, own.edits);
    expect(questions).toMatchObject([{ mine: 'green', theirs: 'blue' }]);
  });

  it('go to the name that somebody else gave their class, while an own one waits', () => {
    const version = { ...begin(), css: { title: style(['color', 'red']) } };
    const [own, other] = [new Designer(version), new Designer(version)];
    styles(own, { title: style(['color', 'blue']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'own' });
    other.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'other' });
    own.set('d', { style: 'own' });
    // The own renaming fails because others renamed the class first, but the edits around it go
    // on. The last one stored the own name 'own' in an element, and that has to become 'other', or
    // the element would name a class that does not exist.
    const { configuration, failures } = remakeEdits(other.configuration, own.edits);
    expect(configuration.css).toEqual({ other: style(['color', 'blue']) });
    expect(find(configuration, 'd').object.style).toBe('other');
    expect([...failures.keys()]).toEqual(['2']);
  });

  it('are all made again when their push never arrived', () => {
    const own = new Designer(begin());
    styles(own, { title: style(['color', 'red']) });
    own.edit({ type: 'renameCssClass', oldClassName: 'title', newClassName: 'own' });
    const pushed = remakeEdits(begin(), own.edits);
    // describeSent gives one entry for each commit in the same order, so it can be merged by
    // index. The commits now say that they were sent, yet the branch is still the start, so that
    // note alone must not lead to skipping them.
    const sent = describeSent(pushed).map((each, index) => ({ ...own.edits[index], ...each }));
    expect(remakeEdits(begin(), sent).configuration.css).toEqual(pushed.configuration.css);
  });

  it('that have arrived are not made again because a later one of the same has, too', () => {
    const own = new Designer(begin()).add('box', panel('new'));
    // Stands for a push that arrives: the note of what was sent goes into the commits themselves,
    // and the result becomes the next branch.
    const arrive = (version: ProjectConfiguration) => {
      const remade = remakeEdits(version, own.edits);
      const sent = describeSent(remade);
      own.edits.forEach((edit, index) => Object.assign(edit, sent[index]));
      return remade.configuration;
    };
    const branch = arrive(begin());
    own.delete('new');
    const newer = arrive(branch);
    // The branch has no 'new' any more because the second edit deleted it. The first one must not
    // take that for a loss and add the panel again, so both commits end up without any impact.
    const { commits } = remakeEdits(newer, own.edits);
    expect(commits.map(({ impactedConfig }) => impactedConfig)).toEqual([{}, {}]);
  });

  it('that have arrived are not made again because a later push of them did not', () => {
    const own = new Designer(begin()).move('d', 'page-home', 0.5);
    const note = (version: ProjectConfiguration) => {
      const sent = describeSent(remakeEdits(version, own.edits));
      own.edits.forEach((edit, index) => Object.assign(edit, sent[index]));
    };
    note(begin());
    // This is the version that did arrive, made without the note so that it comes out like the
    // first push. The note written further below belongs to a second push that stays away, and it
    // must not hide that the move is on the branch already.
    const branch = remakeEdits(begin(), [{ ...own.edits[0], sent: undefined }]).configuration;
    own.set('c', { text: 'mine' });
    note(branch);
    // Somebody puts a panel between 'a' and 'd'. If the move were made again, 'd' would go right
    // behind 'a' and change places with it, so the expected order shows that it was left alone.
    const other = new Designer(branch).add('page-home', panel('new', { order: 0.5 }));
    const { pages } = remakeEdits(other.configuration, own.edits).configuration;
    reComputeOrders(pages[0].object.elements);
    expect(outline(pages[0].object.elements)).toBe('a:a new d box(b) c:mine');
  });

  it('wait when no device could open the result', () => {
    const column = (id: string) => ({
      id,
      type: 'addColumn',
      tableName: '1',
      fields: [{ name: 'x', type: 'TEXT' }],
    });
    const [own, other] = ['2', '3'].map((id) => {
      const designer = new Designer(begin());
      settings(designer, database('1'));
      // Forgets the edit that created the table. It is part of the start for both, and only the
      // one that adds the column is to be made again.
      designer.edits.length = 0;
      const { object } = structuredClone(database('1')).databaseManager;
      Object.assign(object.migrations, { [id]: column(id) });
      return settings(designer, { databaseManager: { class: 'DatabaseManager', object } });
    });
    // Each side adds a column x to the same table under a migration id of its own. Joined as plain
    // data there is no conflict, but run one after the other the second fails. So the edit waits
    // and the branch stays as it was.
    const { configuration, failures } = remakeEdits(other.configuration, own.edits);
    expect(configuration).toEqual(other.configuration);
    expect([...failures.values()]).toEqual([expect.stringContaining('column x allready exist')]);
  });
});

describe('what the branch holds of the designer himself', () => {
  const texts = ['b', 'c', 'd'];
  // Three edits of the same text, from 'a' over 'b' and 'c' to 'd'. Each was made on the result of
  // the one before, so each expects another earlier value.
  const own = () =>
    texts.reduce((designer, text) => designer.set('a', { text }), new Designer(begin()));

  // `taken` is how many of the edits the branch already holds, `made` are the indexes of those
  // that are made again. With taken 3 and made [0], the first edit would set 'b' over the newer
  // 'd' if it did not see that the branch is further along.
  it.each([
    { name: 'all of it, and the answer was lost', taken: 3, made: [0, 1, 2], text: 'd' },
    { name: 'a part of it', taken: 1, made: [0, 1, 2], text: 'd' },
    { name: 'a later edit, which was pushed alone', taken: 3, made: [0], text: 'd' },
    { name: 'nothing, while a later edit is pushed alone', taken: 0, made: [2], text: 'd' },
  ])('is no change of others: $name', ({ taken, made, text }) => {
    const { edits } = own();
    const pushed = remakeEdits(begin(), edits.slice(0, taken));
    const branch = pushed.configuration;
    // Only the edits that reached the branch carry the note of what was sent, the others follow
    // unchanged, so an index means the same edit here as in `edits`.
    const known = [
      ...describeSent(pushed).map((sent, index) => ({ ...edits[index], ...sent })),
      ...edits.slice(taken),
    ];
    const chosen = made.map((index) => known[index]);
    const { configuration, questions } = remakeEdits(branch, chosen, { known });
    expect(find(configuration, 'a').object['text']).toBe(text);
    expect(questions).toEqual([]);
  });

  it('needs the page that a dropped edit added, not what somebody else calls the same', () => {
    // Both add a page with the route 'start' but with different ids. The style edit belongs to the
    // added page whose commit was dropped, so it has to wait instead of changing the page of
    // somebody else that only shares the route.
    const add = (id: string) =>
      new Designer(begin()).edit({ type: 'addPage', pageRaw: storedPage('start', { id }) });
    const { edits } = add('page-start').page('start', { style: 'red' });
    const other = add('other');
    const known = [{ ...edits[0], settled: 'dropped' as const }, edits[1]];
    const { configuration, failures } = remakeEdits(other.configuration, known.slice(1), { known });
    expect(configuration).toEqual(other.configuration);
    expect([...failures.values()]).toEqual(["start n'existe pas sans le commit qui l'ajoute"]);
  });

  it('is not what he dropped before it was pushed, though others did the same', () => {
    const { edits } = new Designer(begin()).set('a', { text: 'mine' }).delete('a');
    // The own deletion was dropped, so the branch without 'a' is the work of others. If the
    // dropped edit still counted, both would seem to agree and the text would be lost without a
    // question.
    const known = [edits[0], { ...edits[1], settled: 'dropped' as const }];
    const branch = new Designer(begin()).delete('a').configuration;
    const { configuration, questions } = remakeEdits(branch, known.slice(0, 1), { known });
    expect(find(configuration, 'a').object['text']).toBe('mine');
    expect(questions.map(({ place }) => place)).toEqual([['a']]);
  });

  it('comes back without what he dropped when somebody else deleted it', () => {
    const { edits } = new Designer(begin())
      .set('b', { text: 'dropped' })
      .set('box', { text: 'mine' });
    // The box has to come back from what the designer had, and there 'b' inside of it carries the
    // text of the dropped edit. Only the text of the box may return, not that of 'b'.
    const known = [{ ...edits[0], settled: 'dropped' as const }, edits[1]];
    const branch = new Designer(begin()).delete('box').configuration;
    const { configuration } = remakeEdits(branch, known.slice(1), { known });
    expect(outline(configuration.pages[0].object.elements)).toBe('a:a box:mine(b) c');
  });

  it('has what he put into an element that he rather keeps than have deleted', () => {
    const own = new Designer(begin()).add('b', panel('new')).move('b', 'page-list');
    const branch = new Designer(begin()).delete('box').configuration;
    // Answers are found by the place written as JSON, here the box as a whole. Whatever becomes of
    // the box, the second edit takes 'b' out of it, so 'b' has to arrive on the other page with
    // its new child.
    const answers = new Map([['["box"]', 'theirs' as const]]);
    const { configuration, failures } = remakeEdits(branch, own.edits, { answers });
    expect(failures).toEqual(new Map());
    expect(outline(configuration.pages[1].object.elements)).toBe('b(new) d');
  });

  it.each([
    { where: 'on the branch', theirs: (other: Designer) => other },
    { where: 'with what somebody else deleted', theirs: (other: Designer) => other.delete('box') },
  ])('has no element that he dropped, though a later edit knows it: $where', ({ theirs }) => {
    const own = new Designer(begin()).add('box', panel('dropped'));
    own.set('dropped', { text: 'mine' });
    // The copy of the box is taken after the panel was added, so the last edit contains the
    // dropped panel as a child without being the one that added it.
    const elementRaw = structuredClone(find(own.configuration, 'box'));
    setConfigPiecesChildrenIsOrigin([elementRaw], true);
    own.edit({ type: 'updateElement', elementRaw, orphanRemove: false });
    const known = [{ ...own.edits[0], settled: 'dropped' as const }, ...own.edits.slice(1)];
    const branch = theirs(new Designer(begin())).configuration;
    const { configuration } = remakeEdits(branch, known.slice(1), { known });
    // 'c' is cut out first, since a box that comes back may stand on either side of it. What
    // counts is that the box holds nothing but 'b'.
    expect(outline(configuration.pages[0].object.elements).replace(' c', '')).toMatch(/box\(b\)$/);
  });

  it('stays as it is without a dropped edit', () => {
    const { edits } = own();
    const kept = edits.toSpliced(1, 1);
    // The last edit was made on the value 'c' of the edit that is left out. The branch can never
    // have that value, but `known` explains it, so it must not pass for a change by others.
    const { configuration, questions } = remakeEdits(begin(), kept, { known: edits });
    expect(find(configuration, 'a').object['text']).toBe('d');
    expect(questions).toEqual([]);
  });
});

it('asks what becomes of the piece that the last edit finds, not of an earlier one', () => {
  const own = new Designer(begin()).move('c', 'box').delete('box');
  // The first own edit brings the box back to put 'c' into it, and the second deletes the box
  // together with 'c', to which others added a panel. One question remains, about the deletion,
  // with undefined as the own value. It shows what would be lost, the box with 'c' and the new
  // panel inside.
  const other = new Designer(begin()).delete('box').add('c', panel('new'));
  const { questions } = remakeEdits(other.configuration, own.edits);
  const [{ place, mine, theirs }] = questions;
  expect([questions.length, place, mine]).toEqual([1, ['box'], undefined]);
  expect(outline([theirs as StoredPiece])).toBe('box(c(new) b)');
});

it('keeps the value of whoever the designer chose', () => {
  const [own, other] = ['mine', 'theirs'].map((text) => new Designer(begin()).set('a', { text }));
  own.set('a', { text: 'newer' });
  const answers = new Map([['["a","object","text"]', 'theirs' as const]]);
  const { configuration, commits } = remakeEdits(other.configuration, own.edits, { answers });
  expect(find(configuration, 'a').object['text']).toBe('theirs');
  // Once the branch's value is chosen there is nothing left to write, neither for the last own
  // edit nor for the one before it.
  expect(commits.map(({ impactedConfig }) => impactedConfig)).toEqual([{}, {}]);
});

it('keeps what stands in older properties until a migration takes it from there', () => {
  const configuration = begin();
  // A piece under a property other than `elements`. The second edit, which is only known and not
  // made here, adds a panel with the same id on another page. That must not remove this one while
  // that edit is not part of the result.
  find(configuration, 'box').object['older'] = [panel('action')];
  const own = new Designer(configuration).set('box', { text: 'mine' });
  own.add('page-list', panel('action'));
  const { edits } = own;
  const remade = remakeEdits(configuration, edits.slice(0, 1), { known: edits });
  expect(find(remade.configuration, 'box').object['older']).toEqual([panel('action')]);
});

it('brings an action back that somebody deleted', () => {
  const configuration = begin();
  // Set before the two designers start, who share this configuration, so both know the action. It
  // hangs in an action list and not among the elements, and has to come back there with the own
  // text.
  find(configuration, 'd').object['actionList'] = storedPiece('ActionList', 'actions', {
    actions: [panel('action', { text: 'a' }), panel('next')],
  });
  const own = new Designer(configuration).set('action', { text: 'mine' });
  const other = new Designer(configuration).delete('action');
  const { configuration: remade, failures } = remakeEdits(other.configuration, own.edits);
  expect(failures).toEqual(new Map());
  expect(find(remade, 'action').object['text']).toBe('mine');
});

it('knows only whole parts of the oldest edits', () => {
  const [own, other] = [new Designer(begin()), new Designer(begin())];
  own.set('a', { text: 'mine' }).set('d', { text: 'mine' });
  other.set('c', { text: 'theirs' });
  // Without `change` a commit has only the parts that it impacted. A page can then only be taken
  // whole: home comes out as the designer had it, without the text that others gave 'c', and is
  // asked about. The page list is not, as nobody else touched it.
  const parts = own.edits.map(({ change: _change, ...commit }) => commit);
  const { configuration, questions } = remakeEdits(other.configuration, parts);
  expect(configuration.pages).toEqual(own.configuration.pages);
  expect(questions.map(({ place }) => place)).toEqual([['page home']]);
});

it('runs a migration again, which gives the same ids to everybody', () => {
  const configuration = begin();
  // Makes the id 'a' exist twice, which the migration then has to resolve by giving out a new one.
  find(configuration, 'b').object.id = 'a';
  const run = () => {
    const migratedConfig = runMigration(configuration, MIGRATIONS['fix1'] as Migration);
    const { globalConfig: newGlobalConfig } = migratedConfig;
    const migrationImpact = { ...createImpactedElements(), routes: ['home'] };
    const values = { migratedConfig, newGlobalConfig, migrationImpact, migrationKeys: ['fix1'] };
    return new Designer(configuration).edit({ type: 'migration', ...values });
  };
  const [own, other] = [run(), run()];
  // Taken by its position in the box, as its new id is not known beforehand. The own edit after
  // the migration names that id, so it finds its element on the other branch only if both runs
  // gave the same one.
  const [{ object: renamed }] = find(own.configuration, 'box').object['elements'] as StoredPiece[];
  own.set(renamed.id as string, { text: 'mine' });
  const remade = remakeEdits(other.configuration, own.edits);
  expect([remade.failures, remade.configuration]).toEqual([new Map(), own.configuration]);
});

it('merges a migration that asked the servers like edits by hand', () => {
  const configuration = begin();
  const title = { title: { className: 'title', properties: {} } };
  const older = storedPiece('ActionList', 'actions', {
    actions: [panel('action', { text: 'old' })],
  });
  configuration.globalConfig.object.actionList = older;
  // The result of this migration is written by hand instead of being computed. The expected texts
  // exist nowhere else, so they can only come from what the commit recorded.
  const migratedConfig = structuredClone(configuration);
  migratedConfig.css = title;
  for (const id of ['a', 'action']) {
    find(migratedConfig, id).object['text'] = 'migrated';
  }
  // Says which parts the migration touched: a page, the styles and the global settings. Parts that
  // are not marked here would not count as its impact.
  const migrationImpact = {
    ...createImpactedElements(),
    routes: ['home'],
    css: true,
    globalConfig: true,
  };
  const { globalConfig: newGlobalConfig } = migratedConfig;
  const values = { migratedConfig, newGlobalConfig, migrationImpact, migrationKeys: ['mig13'] };
  const own = new Designer(configuration).edit({ type: 'migration', ...values });
  const other = new Designer(configuration).set('c', { text: 'theirs' });
  const { configuration: remade } = remakeEdits(other.configuration, own.edits);
  const texts = ['a', 'c', 'action'].map((id) => find(remade, id).object['text']);
  expect([texts, remade.css]).toEqual([['migrated', 'theirs', 'migrated'], title]);
});

describe('what follows an origin', () => {
  // A start where the panel 'target' on the page list follows 'box' on the page home. The children
  // of the box have to be marked as parts of an origin before applyOrigin takes them over. Each
  // call gives new objects.
  const withOrigin = () => {
    const configuration = begin();
    const origin = find(configuration, 'box');
    setConfigPiecesChildrenIsOrigin([origin], true);
    (origin.object.inheritData as object) = { isOrigin: true, originLabel: 'Box' };
    const target = applyOrigin(panel('target', { order: 1 }), origin);
    configuration.pages[1].object.elements?.push(target);
    return configuration;
  };

  it('gets the same copies each time, which later edits name', () => {
    const configuration = withOrigin();
    const own = new Designer(configuration).add('box', panel('new', { order: 5 }));
    // Adding a panel to the origin also puts a copy into 'target'. It is found by the id it was
    // copied from, because its own id was made during the write. When the edits are made again
    // that id has to come out the same, or the next edit would not find its element.
    const copy = collectPieces(own.configuration.pages).find(
      ({ object }) => object.inheritData?.origin === 'new',
    ) as StoredPiece;
    own.set(copy.object.id as string, { title: 'mine' });
    const other = new Designer(configuration).set('d', { text: 'theirs' });
    const { configuration: remade, failures } = remakeEdits(other.configuration, own.edits);
    expect(failures).toEqual(new Map());
    expect(find(remade, copy.object.id as string).object['title']).toBe('mine');
  });

  it.each([
    { answer: 'mine', text: 'origin', isOwn: false },
    { answer: 'theirs', text: 'theirs', isOwn: true },
  ] as const)('has a value of its own where somebody prefers $answer', (expected) => {
    const configuration = withOrigin();
    const own = new Designer(configuration).set('box', { text: 'origin' });
    // From here 'd' follows the box and takes its text 'origin', while others gave 'd' the text
    // 'theirs'. With that answer the text has to become a value of its own, marked by false under
    // `fields`, or the origin would overwrite it.
    const follower = applyOrigin(panel('d', { order: 0 }), find(own.configuration, 'box'));
    own.edit({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
    const other = new Designer(configuration).set('d', { text: 'theirs' });
    const answers = new Map([['["d","object","text"]', expected.answer]]);
    // Made again, it finds what it made.
    const first = remakeEdits(other.configuration, own.edits, { answers }).configuration;
    // The commits carry no note that they were sent, so the second run has to recognise its own
    // result by the content.
    const again = remakeEdits(first, own.edits, { answers }).configuration;
    for (const version of [first, again]) {
      const { text, inheritData } = find(version, 'd').object;
      expect([text, inheritData?.fields?.['text'] === false]).toEqual([
        expected.text,
        expected.isOwn,
      ]);
    }
  });

  it('is asked about with the value of somebody else, not with that of its origin', () => {
    const configuration = withOrigin();
    const own = new Designer(configuration);
    const follower = applyOrigin(find(configuration, 'd'), find(configuration, 'box'));
    own.edit({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
    const { inheritData } = follower.object;
    // False marks the text as a value of its own that does not follow the origin. Others changed
    // both the text of 'd' and that of the box, and the question has to show the first: 'origin'
    // would be what 'd' merely takes over.
    const fields = { ...inheritData?.fields, text: false };
    own.set('d', { text: 'mine', inheritData: { ...inheritData, fields } });
    const other = new Designer(configuration).set('d', { text: 'theirs' });
    other.set('box', { text: 'origin' });
    const { questions } = remakeEdits(other.configuration, own.edits);
    expect(questions).toEqual([{ place: ['d', 'object', 'text'], mine: 'mine', theirs: 'theirs' }]);
  });

  it('has the newest values of that when it comes back with what somebody deleted', () => {
    // The follower is stored while 'd' still has no text. When 'b' comes back with its deleted
    // box, it has to take the text that 'd' has by now.
    const follower = applyOrigin(panel('b', { order: 0 }), find(begin(), 'd'));
    const own = new Designer(begin());
    own.edit({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
    const other = new Designer(begin()).set('d', { text: 'theirs' }).delete('box');
    const { configuration } = remakeEdits(other.configuration, own.edits);
    expect(find(configuration, 'b').object['text']).toBe('theirs');
  });

  it('is no reason to ask when the answer to a push was lost that made it follow', () => {
    const own = new Designer(begin()).set('c', { text: 'mine' });
    const follower = applyOrigin(find(own.configuration, 'c'), find(own.configuration, 'd'));
    own.edit({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
    const other = new Designer(begin()).set('d', { text: 'theirs' });
    const pushed = remakeEdits(other.configuration, own.edits);
    const sent = describeSent(pushed).map((each, index) => ({ ...own.edits[index], ...each }));
    // On this branch 'c' has the text 'theirs', which it took over from 'd' in the push itself.
    // Seen against the stored commit that looks like a change by others, but it follows from the
    // origin.
    const { configuration, questions } = remakeEdits(pushed.configuration, sent);
    expect([configuration, questions]).toEqual([pushed.configuration, []]);
  });

  it('is free when somebody deleted the origin meanwhile, whoever was first', () => {
    const configuration = withOrigin();
    const own = new Designer(configuration).delete('d');
    own.edit({
      type: 'deleteElement',
      elementRaw: find(configuration, 'box'),
      deleteBehavior: 'setNoOrigin',
    });
    const follower = applyOrigin(panel('c', { order: 2 }), find(configuration, 'box'));
    const other = new Designer(configuration);
    other.edit({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
    // The same two histories in both directions: first the follower is made on a branch without
    // its origin, then the origin is deleted on a branch with a new follower. Both have to end
    // with 'c' standing on its own.
    for (const [first, second] of [
      [own, other],
      [other, own],
    ]) {
      const remade = remakeEdits(first.configuration, second.edits);
      expect([remade.failures, remade.questions]).toEqual([new Map(), []]);
      expect(find(remade.configuration, 'c').object.inheritData?.origin).toBeNull();
      expect(findInconsistency(remade.configuration)).toBeNull();
    }
  });

  it('loses its origin when that follows another one, unless that other one is gone', () => {
    const configuration = withOrigin();
    const [c, box] = ['c', 'box'].map((id) => find(configuration, id));
    const own = new Designer(configuration);
    own.edit({ type: 'updateElement', elementRaw: applyOrigin(box, c), orphanRemove: false });
    const target = applyOrigin(panel('a', { order: 0 }), box);
    const other = new Designer(configuration);
    other.edit({ type: 'updateElement', elementRaw: target, orphanRemove: false });
    // An origin may not follow another one itself. While the box follows 'c', 'a' therefore loses
    // the box as its origin. Once 'c' is deleted the box cannot follow it, and 'a' keeps it. The
    // order of the two cases matters, because the deletion stays in `other`.
    const expected = [
      { gone: [], origin: null },
      { gone: ['c'], origin: 'box' },
    ];
    for (const { gone, origin } of expected) {
      gone.forEach((id) => other.delete(id));
      const { configuration: remade, failures } = remakeEdits(other.configuration, own.edits);
      expect(failures).toEqual(new Map());
      expect(find(remade, 'a').object.inheritData?.origin).toBe(origin);
    }
  });

  it('keeps what its origin had until somebody deleted that, without what was dropped there', () => {
    const configuration = withOrigin();
    const own = new Designer(configuration).set('b', { text: 'dropped' });
    // Made from the state after the dropped edit, so the copy of 'b' inside 'c' has its text too.
    // The origin is deleted on the branch, so the children have to come from this commit, but
    // without the text that was dropped with the first edit.
    const follower = applyOrigin(find(configuration, 'c'), find(own.configuration, 'box'));
    own.edit({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
    const known = [{ ...own.edits[0], settled: 'dropped' as const }, own.edits[1]];
    const other = new Designer(configuration).edit({
      type: 'deleteElement',
      elementRaw: find(configuration, 'box'),
      deleteBehavior: 'setNoOrigin',
    });
    const remade = remakeEdits(other.configuration, known.slice(1), { known });
    const [copy] = find(remade.configuration, 'c').object.elements as StoredPiece[];
    expect(copy.object['text']).toBeUndefined();
    expect(remade.failures).toEqual(new Map());
  });
});
