/*
 * Runs the drawer action on one configured page and follows it from opening to closing.
 * `currentPageSpecial` is 'drawer' in between and null again at the end. The builds differ in when
 * the action finishes: a browser waits for the dialog to close, while elsewhere the page is only
 * sent to `openDrawer`.
 */
import { TestBed } from '@angular/core/testing';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';

useModalDialogs();
useActions({ class: 'PageBasic', object: { id: 'p1', route: 'menu', pageType: 'PageBasic' } });
beforeEach(() => {
  vi.useFakeTimers();
});

it('opens a page beside the current one', () => {
  const sent: PageBaseDefinition[] = [];
  TestBed.inject(TransferService).openDrawer.subscribe((page) => sent.push(page));

  const outcome = execute('OpenDrawer', { route: 'menu' });
  // Outside a browser the action ends by a zero timer, so its end shows only after the timers have
  // run.
  vi.runAllTimers();

  expect(StaticConfig.currentPageSpecial.value).toBe('drawer');
  if (Config.IS_WEB) {
    expect(document.querySelector('dialog #p1')).not.toBeNull();
    expect(outcome.isFinished).toBe(false);
  } else {
    // The page was set up as 'PageBasic' but is sent on as 'PageModal'.
    expect(sent).toMatchObject([{ id: 'p1', pageType: 'PageModal' }]);
    expect(outcome.isFinished).toBe(true);
  }

  expect(execute('CloseDrawer').isFinished).toBe(true);
  vi.runAllTimers();
  expect(outcome).toMatchObject({ isFinished: true, reports: [{ result: 'success' }] });
  expect(document.querySelector('dialog')).toBeNull();
  expect(StaticConfig.currentPageSpecial.value).toBeNull();
});

it.each([{ route: 'nowhere' }, { route: 'menu', evalRoute: '"menu"' }])(
  'fails for %j',
  (values) => {
    // An unknown route fails, and so does a set `evalRoute`, even beside a route that exists.
    expect(execute('OpenDrawer', values).error).toBeInstanceOf(Error);
    expect(StaticConfig.currentPageSpecial.value).toBeNull();
  },
);
