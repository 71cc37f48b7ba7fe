/*
 * Checks where a Link leads, what data it leaves to the next page and when it asks about unsaved
 * input. Tests run the action through execute and may read the outcome again later, because its
 * fields change while the action goes on. A spy on Router.navigate records the addresses and still
 * lets the router change page, so some tests open 'list' first to have it on screen.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { BehaviorSubject, EMPTY, Subject, of } from 'rxjs';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { openPage } from '#lib/dynamic/navigation/page-address';
import { TransitionManagerService } from '#lib/dynamic/navigation/transition-manager.service';
import { UnsavedForms } from '#lib/dynamic/navigation/unsaved-forms';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

useActions();

/** The addresses that the router is asked for, in order. */
async function addressesAfter(count: number): Promise<string[]> {
  const navigate = vi.mocked(TestBed.inject(Router).navigate);
  // Navigation may be asked for only after a while, hence the wait. The count is exact: one call
  // too many by then makes the wait run out.
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledTimes(count));
  return navigate.mock.calls.map(([commands]) => commands.join('/'));
}

beforeEach(() => {
  vi.spyOn(TestBed.inject(Router), 'navigate');
});

// The cases fix how the route is found: `route` wins over evalRoute, and an expression without a
// result stands for itself. '"li" + OriginElement' with 'sta button' gives 'lista button'. The
// unknown type 'guess' is treated as a normal page.
it.each([
  [{ route: 'fiche société' }, 'main/dynamic-page/fiche société'],
  [{ route: 'list', evalRoute: 'nobody' }, 'main/dynamic-page/list'],
  [{ route: '', evalRoute: '"li" + OriginElement' }, 'main/dynamic-page/lista button'],
  [{ evalRoute: 'null' }, 'main/dynamic-page/null'],
  [{ type: 'guess', route: 'list' }, 'main/dynamic-page/list'],
  [{ type: 'DebugPage' }, 'main/debug-page'],
  [{ type: 'PerformanceTestPage' }, 'main/performance-test-page'],
])('%j opens %s', async (values, address) => {
  const context = { OriginElement: 'sta button' };
  const { reports, isFinished } = execute('Link', values, context);
  expect(isFinished).toBe(true);
  expect(reports).toMatchObject([{ action: { id: 'Link' }, result: 'success' }]);
  expect(await addressesAfter(1)).toEqual([address]);
});

it('hands the run and its reference to the page flows, and stays when they fail', () => {
  // The flows run before the router is asked, so their failure becomes the error of the action and
  // no page opens.
  const transitions = TestBed.inject(TransitionManagerService);
  const executePageChange = vi.spyOn(transitions, 'executePageChange').mockImplementation(() => {
    throw new Error('Two elements cannot have the same usePriority');
  });
  const context = { currentRoute: 'form' };

  const { error } = execute('Link', { route: 'list', actionRef: 'save' }, context);

  expect(executePageChange).toHaveBeenCalledWith(context, 'save', 'list');
  expect(error).toEqual(new Error('Two elements cannot have the same usePriority'));
  expect(TestBed.inject(Router).navigate).not.toHaveBeenCalled();
});

it('leaves the page that opened while its own route was still unknown', async () => {
  // This route gives nothing until the second link has opened 'list'. When 'form' arrives at last,
  // the first link sees that the user has left and ends with success, without a navigation of its
  // own.
  const route = new Subject<string>();
  const slow = execute('Link', { evalRoute: 'mediaData' }, { mediaData: route });
  execute('Link', { route: 'list' });
  route.next('form');
  await vi.waitFor(() =>
    expect(slow).toMatchObject({ isFinished: true, reports: [{ result: 'success' }] }),
  );
  expect(await addressesAfter(1)).toEqual(['main/dynamic-page/list']);
});

it('opens the page that its route names at the moment of the press', async () => {
  // The expression yields a source that goes on emitting. Link takes only the value it has at the
  // press, so the later 'form' opens nothing.
  const route = new BehaviorSubject('list');
  const outcome = execute('Link', { evalRoute: 'mediaData' }, { mediaData: route });
  await vi.waitFor(() => expect(outcome.isFinished).toBe(true));
  route.next('form');
  expect(await addressesAfter(1)).toEqual(['main/dynamic-page/list']);
});

it.each([
  { link: 'to the page on screen', values: { route: 'list' }, left: {} },
  {
    link: 'that loads it anew',
    values: { route: 'list', force: true },
    left: { entryData: { visit: 7 } },
  },
])('a link $link leaves $left to the next page', async ({ values, left }) => {
  await openPage(TestBed.inject(Router), 'list');
  const transferService = TestBed.inject(TransferService);
  // The composite key is stored as { entryData: { visit: 7 } }. A link to the page on screen
  // empties this store, as no page is going to load and take the data; a forced one leaves it for
  // the page that loads anew.
  transferService.addDataInCompositeKey('entryData.visit', 7);
  const outcome = execute('Link', values);
  await vi.waitFor(() => expect(outcome.isFinished).toBe(true));
  expect(transferService.getPageData()).toEqual(left);
});

// An unforced link to the page on screen loses nothing that was typed, so it is the one case that
// does not ask.
it.each([
  { name: 'Link', values: { route: 'list' }, isAsked: false },
  { name: 'Link', values: { route: 'list', force: true }, isAsked: true },
  { name: 'Link', values: { route: 'home' }, isAsked: true },
  { name: 'Link', values: { type: 'HistoryPage' }, isAsked: true },
  { name: 'ExitApp', values: {}, isAsked: true },
])('asks for what was typed before $name $values: $isAsked', async ({ name, values, isAsked }) => {
  await openPage(TestBed.inject(Router), 'list');
  // The answer false refuses to leave, so a link that asks ends in 'error' and the address stays
  // the same.
  const ask = vi.fn(() => of(false));
  const forms = new UnsavedForms();
  const form = { element: document.body, settle: () => EMPTY, ask };
  forms.add(form);
  TestBed.inject(UnsavedPageService).forms = forms;

  const { reports, isFinished } = execute(name, values);

  expect(ask).toHaveBeenCalledTimes(Number(isAsked));
  expect(isFinished).toBe(true);
  expect(reports).toMatchObject([{ result: isAsked ? 'error' : 'success' }]);
  expect(TestBed.inject(Router).url).toBe('/main/dynamic-page/list');
  forms.withdraw(form);
});

it('loads the page on screen again when it has to', async () => {
  const outcome = execute('Link', { route: 'list', force: true });
  // The detour through another route takes time, so the action cannot be finished right after the
  // call.
  expect(outcome.isFinished).toBe(false);
  expect(await addressesAfter(2)).toEqual([
    'main/dynamic-page/force_reload',
    'main/dynamic-page/list',
  ]);
  expect(outcome.isFinished).toBe(true);
});

// An empty route counts as none. With force, the route is looked up only after the detour, so the
// error comes later and the test has to wait for it.
it.each([{}, { route: '' }, { force: true }])('fails without a route: %j', async (values) => {
  const outcome = execute('Link', values);
  await vi.waitFor(() =>
    expect(outcome.error).toEqual(new Error('You must define a route, evalRoute')),
  );
});

// Both an empty list and null mean that there is no restriction, and reach the service as an empty
// list.
it.each([
  { restricPages: ['home'], behavior: 'restricPages' },
  { restricPages: [], behavior: 'default' },
  { restricPages: null, behavior: 'default' },
])('goes back: %j', ({ restricPages, behavior }) => {
  const navigateBack = vi.spyOn(TestBed.inject(BackButtonService), 'navigateBackObs');
  // A value is set first, so that the final null shows that going back has cleared it.
  StaticConfig.currentPageSpecial.next('modal');

  const { isFinished } = execute('Link', { type: 'HistoryPage', restricPages });

  expect(navigateBack).toHaveBeenCalledWith({ behavior, restricPages: restricPages ?? [] });
  expect(isFinished).toBe(true);
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});
