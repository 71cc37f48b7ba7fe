/*
 * Opens modals through the action and reads the outcome from the `dialog` elements and from
 * `currentPageSpecial`, which is 'modal' while a page modal is open and null otherwise. Fake
 * timers separate what happens at once from what waits for a tick. That order matters, because an
 * action that waits may open the next modal as soon as the one before has closed.
 */
import { TestBed } from '@angular/core/testing';
import { ActionService } from '#lib/actions/framework/action.service';
import { createAction, execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { Config } from '#lib/shared/config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';

useModalDialogs();
useActions(
  { class: 'PageScrollView', object: { id: 'p1', route: 'help', pageType: 'PageScrollView' } },
  { class: 'PageBasic', object: { id: 'p2', route: 'menu', pageType: 'PageBasic' } },
);
beforeEach(() => {
  vi.useFakeTimers();
});
// A test may leave its dialogs open in the shared document, where the next test would find them.
afterEach(() => document.querySelectorAll('dialog').forEach((dialog) => dialog.close()));

const findDialogs = () => [...document.querySelectorAll('dialog')];
/**
 * The ids come in document order, which here is the order of opening.
 */
const shownPages = () => findDialogs().map((dialog) => dialog.querySelector('#p1, #p2')?.id);

it('waits until its page closes, and then lets the next action run', () => {
  const outcome = execute('OpenModal', { route: 'help' });
  expect(shownPages()).toEqual(['p1']);
  expect(StaticConfig.currentPageSpecial.value).toBe('modal');
  // The configuration must still hold the page's own type after a modal has shown it.
  expect(StaticConfig.pagesRow[0].object['pageType']).toBe('PageScrollView');
  // No timer ends the action while its page is open.
  vi.runAllTimers();
  expect(outcome.reports).toEqual([]);

  const closing = execute('CloseModal');

  expect(findDialogs()).toEqual([]);
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
  // The opening action ends on the first tick after the close, through `delay(0)`. `CloseModal`
  // takes 100 ms: it is still running after 99 and ends with one more.
  vi.advanceTimersByTime(99);
  expect(outcome).toMatchObject({ isFinished: true, reports: [{ result: 'success' }] });
  expect(closing.isFinished).toBe(false);
  vi.advanceTimersByTime(1);
  expect(closing).toMatchObject({ isFinished: true, reports: [{ result: 'success' }] });
});

it('does not wait when it need not', () => {
  const outcome = execute('OpenModal', { route: 'help', waitModalCloseToTerminateAction: false });
  // Even without waiting for the close, the action ends on a timer and not within the call.
  expect(outcome.reports).toEqual([]);
  vi.runAllTimers();
  expect(outcome.isFinished).toBe(true);
  expect(shownPages()).toEqual(['p1']);
});

it('keeps the modal that an action opens when the one before is closed', () => {
  const actions = ['help', 'menu'].map((route) => createAction('OpenModal', { route }));
  TestBed.inject(ActionService).executeActions(actions).subscribe();
  expect(shownPages()).toEqual(['p1']);

  // Going back closes 'help', and only a tick later does the waiting action end and 'menu' open.
  // Without that tick the new modal could be closed along with the old one.
  TestBed.inject(BackButtonService).navigateBackObs({ behavior: 'closeApp' }).subscribe();
  vi.runAllTimers();

  expect(shownPages()).toEqual(['p2']);
  expect(StaticConfig.currentPageSpecial.value).toBe('modal');
});

it('closes all modals at once', () => {
  execute('OpenModal', { route: 'help' });
  execute('OpenModal', { route: 'menu' });
  expect(shownPages()).toEqual(['p1', 'p2']);
  execute('CloseModal');
  expect(findDialogs()).toEqual([]);
});

it('leaves the way back to the page once the last modal was closed by hand', () => {
  execute('OpenModal', { route: 'help' });
  execute('OpenModal', { route: 'menu' });
  // The later modal goes first, so one is still open and the state must stay 'modal'.
  findDialogs()[1].close();
  expect(StaticConfig.currentPageSpecial.value).toBe('modal');
  findDialogs()[0].close();
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});

it('takes Escape for the back button on a phone, which clears what is open', () => {
  execute('OpenModal', { route: 'help' });
  // Browsers fire `cancel` on a dialog for Escape. An event made by a script has no default
  // effect, so whatever closes the dialog here is the code under test.
  findDialogs()[0].dispatchEvent(new Event('cancel'));
  expect(StaticConfig.currentPageSpecial.value).toBe(Config.IS_WEB ? 'modal' : null);
  expect(findDialogs()).toHaveLength(Config.IS_WEB ? 1 : 0);
});

// The first case fails although its route exists, and the last because the context holds no
// `mediaData`.
it.each([
  [{ route: 'help', evalRoute: '"menu"' }, 'EvalRoute not managed yet'],
  [{ route: 'nowhere' }, 'There is no page "nowhere" to open'],
  [{ type: 'guess', route: 'help' }, 'OpenModal cannot have the type "guess"'],
  [{ type: 'showMedia', evalMedia: 'mediaData' }, '"mediaData" gives no media to show'],
])('%j opens nothing', (values, message) => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  expect(execute('OpenModal', values).error).toEqual(new Error(message));
  expect(findDialogs()).toEqual([]);
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});

it('fails the run when the modal cannot open', () => {
  // The throw comes before `showPage` sets `currentPageSpecial`, so the state stays null and the
  // error reaches the run.
  vi.spyOn(TestBed.inject(OverlayService), 'open').mockImplementation(() => {
    throw new Error('broken page');
  });
  expect(execute('OpenModal', { route: 'help' }).error).toEqual(new Error('broken page'));
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});
