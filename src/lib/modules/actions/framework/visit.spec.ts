/*
 * Checks that a run with a slow step in its middle opens its last page only if the user is still
 * where the run has brought him. The run goes to `list`, waits for a subject, then asks for
 * `form`; meanwhile the user stays, follows another link or goes back. All three actions report
 * success in each case, so the difference shows only in the address.
 */
import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Subject } from 'rxjs';
import { openPage } from '#lib/dynamic/navigation/page-address';
import { ActionService } from './action.service';
import { createAction, execute, useActions } from './testing/test-actions';

useActions();

it.each([
  { user: 'waits', meanwhile: () => undefined, end: 'form' },
  {
    user: 'goes on by himself',
    // `execute` gives this link a context of its own, so it is a separate run and the slow one
    // does not follow it.
    meanwhile: () => execute('Link', { route: 'home' }),
    end: 'home',
  },
  {
    user: "takes the browser's way back",
    meanwhile: () => TestBed.inject(Location).back(),
    end: 'start',
  },
])('a run leads on from where it has brought its user, who $user', async ({ meanwhile, end }) => {
  const router = TestBed.inject(Router);
  const reach = (page: string) =>
    vi.waitFor(() => expect(router.url).toBe(`/main/dynamic-page/${page}`));
  router.initialNavigation();
  await openPage(router, 'start');
  const slow = new Subject<void>();
  const reports: string[] = [];
  TestBed.inject(ActionService)
    .executeActions(
      [
        createAction('Link', { route: 'list' }),
        createAction('ExecuteExpression', { expression: 'mediaData', queueOrder: 1 }),
        createAction('Link', { route: 'form', queueOrder: 2 }),
      ],
      { mediaData: slow },
    )
    .subscribe(({ success }) => reports.push(...success.map(({ action }) => action.className)));
  await reach('list');
  meanwhile();
  // A user who waits is still on `list`, since `form` is opened only after the subject has
  // completed.
  await reach(end === 'form' ? 'list' : end);

  slow.next();
  slow.complete();

  await vi.waitFor(() => expect(reports).toEqual(['Link', 'ExecuteExpression', 'Link']));
  // The reports look the same whether or not the last link moves the page, so a late navigation
  // gets 20 ms to show itself before the address is compared.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(router.url).toBe(`/main/dynamic-page/${end}`);
});
