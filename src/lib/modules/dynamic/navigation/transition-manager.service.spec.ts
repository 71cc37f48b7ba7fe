/*
 * Runs page changes through the real transition and transfer services, with expressions and the
 * document store replaced. A test configures page groups, may fill the flow beforehand, changes
 * from `form` to `list`, and then compares what is left in the flow with what the next page was
 * given. The order under test is: exit groups empty the flow, write groups fill it, read groups
 * hand values over, delete groups empty it again. Configuration is static and outlives the
 * injector, so it is set back after the tests.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, firstValueFrom, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { TransitionManager } from '#lib/config-management/model/global-pieces/transition-manager';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import type { Flow, PageGroup } from '#lib/documents/config-document';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { TransitionManagerService } from './transition-manager.service';

/** Knows just enough of expressions: a dotted path into the bindings, which fails where it leads nowhere. */
const evalService = {
  evaluate: (path: string, bindings: Record<string, unknown> = {}): Observable<unknown> | null => {
    try {
      return of(path.split('.').reduce<unknown>((value, key) => (value as never)[key], bindings));
    } catch {
      // The service turns null into a stream of undefined. A missing last key gives undefined
      // without failing: `a.b` on `{ a: {} }` does, while on `{}` it ends here.
      return null;
    }
  },
};
/**
 * The answer repeats table, id and the flag for relations, so that the expectations can tell which
 * arguments the service passed.
 */
const accessStoreService = {
  getDocument: vi.fn(
    (table: string, [{ value }]: { value: unknown }[], _: object, joined: boolean) =>
      of(value === 404 ? null : { table, xxx_id: value, joined }),
  ),
};

let transfer: TransferService;
let transitions: TransitionManagerService;
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // The filter stays the plain object with `key` and `value` that the service passes in, which is
  // what lets the store above read the id from it.
  vi.spyOn(StaticDecoder, 'createClass').mockImplementation((_, filter) => filter as never);
  TestBed.configureTestingModule({
    providers: [
      { provide: EvalService, useValue: evalService },
      { provide: AccessStoreService, useValue: accessStoreService },
    ],
  });
  transfer = TestBed.inject(TransferService);
  transitions = TestBed.inject(TransitionManagerService);
});
afterEach(() => {
  vi.restoreAllMocks();
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

/**
 * All groups belong to the one flow `visit`, in the order given. Tests rely on that order being
 * different from the one in which groups have to be applied.
 */
function configure(...pageGroups: Partial<PageGroup>[]): void {
  const flows = [{ name: 'visit', pageGroups }] as Flow[];
  StaticConfig.config.globalConfigDecoded = {
    transitionManager: new TransitionManager({ flows }),
  } as never;
}

/**
 * The context is spread last, so a test can replace the route `form`, even by undefined. An error
 * in the stream rejects the promise.
 */
function changePage(context: Context = {}, actionRef = ''): Promise<boolean> {
  return firstValueFrom(
    transitions.executePageChange({ currentRoute: 'form', ...context }, actionRef, 'list'),
  );
}

const leaving = { routes: ['form'] };
const opening = { routes: ['list'] };

it('changes nothing between pages without flows', async () => {
  configure({ routes: ['other'], type: 'delete', deleteVariables: ['site'] });
  transfer.setFlowData({ visit: { site: 12 } });
  // No group matches either route, yet the change still has to emit true, since the caller
  // navigates on that.
  expect(await changePage()).toBe(true);
  expect(transfer.getFlowData()).toEqual({ visit: { site: 12 } });
  expect(transfer.getDataPreserve()).toEqual({});
});

it('hands a document that the page stored to the next page', async () => {
  configure(
    {
      ...leaving,
      type: 'write',
      writeVariables: [
        { type: 'contextElement', value: 'submitedDocument', key: 'document' },
        { type: 'evalElement', value: 'formData.formId', key: 'form' },
        { type: 'currentRoute', key: 'from' },
        {
          type: 'databaseElement',
          key: 'site',
          databaseElement: { evalDatabase: 'a', evalId: 'b' },
        },
      ],
    },
    {
      ...opening,
      type: 'read',
      readVariables: [
        { type: 'storedVariable', value: 'document', key: 'formData.baseDocument' },
        { type: 'constantValue', value: 'edit', key: 'formData.formType' },
        { type: 'storedVariable', value: 'document.xxx_id', key: 'id' },
        { type: 'loadDbDocFromLobalId', id: 'document.xxx_id', table: 'visits', key: 'loaded' },
        { type: 'storedVariable', value: 'unset', key: 'unset' },
      ],
    },
  );
  // The stand-in for expressions sees `variable` as the evaluation of a dotted name does.
  const context = { submitedDocument: { xxx_id: 7 }, formData: { formId: 'f' }, a: 'sites', b: 3 };

  // The table and the id are expressions too: `a` gives `sites` and `b` gives 3, both from the
  // context.
  await changePage(context as never);

  expect(transfer.getFlowData()).toEqual({
    visit: {
      document: { xxx_id: 7 },
      form: 'f',
      from: 'form',
      site: { table: 'sites', xxx_id: 3, joined: true },
    },
  });
  // The dotted name `document.xxx_id` gives 7, which also serves as the id of the loaded document.
  // That one comes without relations, unlike the one written to the flow. The unset variable
  // leaves no key behind, not even one with undefined.
  expect(transfer.getPageData()).toEqual({
    entryData: {
      formData: { baseDocument: { xxx_id: 7 }, formType: 'edit' },
      id: 7,
      loaded: { table: 'visits', xxx_id: 7, joined: false },
    },
  });
});

it('replaces what the page had there from before', async () => {
  const readVariables = [
    { type: 'storedVariable', value: 'person', key: 'formData.baseDocument' },
    { type: 'constantValue', value: { place: 'Lille' }, key: 'formData.baseDocument' },
    { type: 'constantValue', value: null, key: 'formData.formType' },
  ] as const;
  // Both values for `baseDocument` have to survive. The service therefore removes the old data of
  // all keys first and adds the values afterwards; removing before each addition would lose the
  // name `School` again. Null removes nothing, so `formType` keeps `edit`.
  configure({ ...opening, type: 'read', readVariables: [...readVariables] });
  transfer.setFlowData({ visit: { person: { name: 'School' } } });
  const bakery = { name: 'Bakery', remark: 'Closed on Mondays' };
  const entryData = { formData: { baseDocument: bakery, formType: 'edit' } };
  transfer.setData({ entryData } as never);

  await changePage();

  const baseDocument = { name: 'School', place: 'Lille' };
  expect(transfer.getPageData().entryData).toEqual({
    formData: { baseDocument, formType: 'edit' },
  });
  // The page that was left keeps its own.
  expect(entryData.formData.baseDocument).toEqual({
    name: 'Bakery',
    remark: 'Closed on Mondays',
  });
});

// A group without a condition applies to any action. One with a condition needs the very same
// reference, so the empty one does not satisfy `save`.
it.each([
  { condition: 'save', actionRef: 'save', written: true },
  { condition: 'save', actionRef: 'cancel', written: false },
  { condition: 'save', actionRef: '', written: false },
  { condition: '', actionRef: 'save', written: true },
])('writes for "$condition" when "$actionRef" leaves: $written', async (example) => {
  configure({
    ...leaving,
    type: 'write',
    actionRefCondition: example.condition,
    writeVariables: [{ type: 'constantValue', value: 1, key: 'a' }],
  });
  await changePage({}, example.actionRef);
  expect(transfer.readFlowData('visit', 'a') === 1).toBe(example.written);
});

it('empties flows before it fills them, and after the next page has read them', async () => {
  configure(
    { ...leaving, type: 'write', writeVariables: [{ type: 'constantValue', value: 2, key: 'a' }] },
    { ...leaving, type: 'exit', deleteVariables: ['a'] },
    { ...opening, type: 'delete', deleteVariables: ['b'] },
    { ...opening, type: 'read', readVariables: [{ type: 'storedVariable', value: 'b', key: 'b' }] },
  );
  // The groups are listed against their order of effect. `a` loses its 1 before 2 is written; the
  // other way round it would end up missing. `b` is read as 1 before it is deleted.
  transfer.setFlowData({ visit: { a: 1, b: 1 } });
  await changePage();
  expect(transfer.getFlowData()).toEqual({ visit: { a: 2 } });
  expect(transfer.getPageData()).toEqual({ entryData: { b: 1 } });
});

describe('read groups', () => {
  // The key carries the priority, so the order of the keys in the page data shows the order in
  // which groups were applied.
  const read = (usePriority: number | undefined, useType?: string): Partial<PageGroup> => ({
    ...opening,
    type: 'read',
    usePriority,
    useType,
    readVariables: [{ type: 'constantValue', value: 1, key: `from${usePriority}` }],
  });
  const readKeys = () => Object.keys(transfer.getPageData().entryData ?? {});

  it('apply by priority, and only once there is a flow', async () => {
    // The first change finds no data for the flow and passes over its groups. Afterwards the
    // highest priority comes first, and a group without one counts as the lowest safe integer,
    // which puts it last.
    configure(read(1), read(3), read(2), read(undefined));
    await changePage();
    expect(readKeys()).toEqual([]);
    transfer.addFlowData('visit', { a: 1 });
    await changePage();
    expect(readKeys()).toEqual(['from3', 'from2', 'from1', 'fromundefined']);
  });

  it('are passed over when they want to be first and are not', async () => {
    // The group with priority 2 comes after 3 was applied and is left out. That does not stop the
    // group with priority 1.
    configure(read(3), read(2, 'onlyFirst'), read(1));
    transfer.addFlowData('visit', { a: 1 });
    await changePage();
    expect(readKeys()).toEqual(['from3', 'from1']);
  });

  it.each([[2], [undefined]])('cannot share the priority %s', async (priority) => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // Sorting brings equal priorities next to each other: 5, 2, 2. Two groups without a priority
    // clash as well, as both get the same lowest number. The check comes before the look at the
    // flow, so it fails here although the flow is empty.
    configure(read(priority), read(5), read(priority));
    await expect(changePage()).rejects.toThrow('Two elements cannot have the same usePriority');
    expect(error).toHaveBeenCalledOnce();
  });
});

it('passes over what the designer has not filled in yet', async () => {
  const readVariables = [
    {},
    { type: 'constantValue', value: 1 },
    { type: 'storedVariable', key: 'a' },
    { type: 'loadDbDocFromLobalId', key: 'b' },
    { type: 'constantValue', value: 2, key: 'c' },
  ];
  // The first two have no key and are not evaluated at all. The next two have a key but name no
  // variable, so nothing is found for them and no document is requested.
  configure({ ...opening, type: 'read', readVariables: readVariables as never });
  transfer.addFlowData('visit', { site: 12 });
  await changePage();
  expect(transfer.getPageData()).toEqual({ entryData: { c: 2 } });
});

it('hands nothing to the next page when a later value cannot be read', async () => {
  configure({
    ...opening,
    type: 'read',
    readVariables: [
      { type: 'storedVariable', value: 'site', key: 'site' },
      { type: 'loadDbDocFromLobalId', id: 'site', table: 'sites', key: 'document' },
    ],
  });
  transfer.addFlowData('visit', { site: 12 });
  // By now `site` has been read as 12. Values are collected and handed over after the last one, so
  // this failure keeps it from the page too.
  accessStoreService.getDocument.mockReturnValueOnce(throwError(() => new Error('two documents')));
  await expect(changePage()).rejects.toThrow('two documents');
  expect(transfer.getPageData()).toEqual({});
});

it('knows which page is left from a drawer, which has no route', async () => {
  configure(
    { ...leaving, type: 'exit', deleteVariables: ['visit'] },
    { ...leaving, type: 'write', writeVariables: [{ type: 'currentRoute', key: 'from' }] },
  );
  // The flow and its variable share a name on purpose: the exit group has to remove the variable
  // and leave the flow.
  transfer.setFlowData({ visit: { visit: 7 } });
  StaticConfig.currentState = new BehaviorSubject({ currentRoute: 'form' } as CurrentState);
  // The undefined route overrides `form`, so the service has to take it from the current state.
  // Without that no group of the page would match, and the flow would stay as it was.
  await changePage({ currentRoute: undefined });
  expect(transfer.getFlowData()).toEqual({ visit: { from: 'form' } });
});

it('hands nothing to a page that the browser returns to, and applies all else', async () => {
  configure(
    { ...leaving, type: 'exit', deleteVariables: ['visit'] },
    { ...leaving, type: 'write', writeVariables: [{ type: 'currentRoute', key: 'from' }] },
    { ...opening, type: 'read', readVariables: [{ type: 'constantValue', value: 1, key: 'a' }] },
    { ...opening, type: 'delete', deleteVariables: ['site'] },
  );
  transfer.setFlowData({ visit: { visit: 7, site: 12 } });
  // There is no action on this way, so write groups without a condition apply. The read step is
  // replaced by one that does nothing, while the delete groups still run and remove `site`.
  await firstValueFrom(transitions.leavePage({ currentRoute: 'form' }, 'list'));
  expect(transfer.getFlowData()).toEqual({ visit: { from: 'form' } });
  expect(transfer.getPageData()).toEqual({});
});

it('hands on nothing of what cannot be evaluated', async () => {
  configure(
    {
      ...leaving,
      type: 'write',
      writeVariables: [{ type: 'evalElement', value: 'selectedDocument.site.name', key: 'name' }],
    },
    {
      ...opening,
      type: 'read',
      readVariables: [
        { type: 'storedVariable', value: 'name', key: 'formData.baseDocument.name' },
        { type: 'storedVariable', value: 'site.name', key: 'formData.baseDocument.site' },
      ],
    },
  );
  // The write fails at `selectedDocument` and stores undefined. On the other side `name` counts as
  // not set, and `site.name` fails on a missing variable. Undefined values are dropped, so not
  // even an empty `entryData` comes about.
  await changePage();
  expect(transfer.readFlowData('visit', 'name')).toBeUndefined();
  expect(transfer.getPageData()).toEqual({});
});

it('leaves a page by its menu, where no document is selected', async () => {
  const selected = 'selectedDocument.site';
  const databaseElement = { evalDatabase: `${selected}.xxx_table`, evalId: `${selected}.xxx_id` };
  configure({
    ...leaving,
    type: 'write',
    writeVariables: [{ type: 'databaseElement', databaseElement, key: 'site' }],
  });
  // The store is shared by the tests and remembers earlier calls, which would spoil the check
  // below.
  accessStoreService.getDocument.mockClear();
  await changePage();
  expect(accessStoreService.getDocument).not.toHaveBeenCalled();
  // An undefined table gives null without a request. Null differs from the undefined of a failed
  // expression.
  expect(transfer.readFlowData('visit', 'site')).toBeNull();
});

it('fails on a write variable of an unknown type', async () => {
  configure({ ...leaving, type: 'write', writeVariables: [{ type: 'guess', key: 'a' } as never] });
  // The error is thrown while a step is being started inside the stream, so it arrives as a
  // rejection.
  await expect(changePage()).rejects.toThrow('guess');
});

it('takes the present value of what an expression follows, once', async () => {
  configure(
    { ...leaving, type: 'write', writeVariables: [{ type: 'evalElement', value: 'x', key: 'a' }] },
    {
      ...opening,
      type: 'read',
      readVariables: [{ type: 'storedVariable', value: 'a.b', key: 'c' }],
    },
  );
  const followed = new BehaviorSubject<unknown>(1);
  // Every evaluation now follows this one subject: that of the write variable and that of the
  // dotted name `a.b` when it is read.
  vi.spyOn(evalService, 'evaluate').mockReturnValue(followed);
  const changes: boolean[] = [];
  const change = transitions.executePageChange({ currentRoute: 'form' }, '', 'list');
  change.subscribe((value) => changes.push(value));
  // This value comes after the subscription and still counts, so the flow gets 2, not 1. The 3
  // comes after the change is complete and must neither emit again nor reach the flow or the page.
  followed.next(2);
  await vi.waitFor(() => expect(changes).toEqual([true]));
  followed.next(3);
  expect(changes).toEqual([true]);
  expect(transfer.readFlowData('visit', 'a')).toBe(2);
  expect(transfer.getPageData()).toEqual({ entryData: { c: 2 } });
  // A subscription left open would go on following the expression after the page is gone.
  expect(followed.observed).toBe(false);
});
