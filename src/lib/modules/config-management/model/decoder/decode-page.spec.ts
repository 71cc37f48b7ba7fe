/*
 * Decodes pages that hold kinds unknown to this player and checks what is left of them. Unknown
 * elements disappear, but an unknown action blocks its whole list, since running the rest alone
 * could do harm. The last test therefore also runs the decoded actions and compares which of them
 * took effect.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { useActions } from '#lib/actions/framework/testing/test-actions';
import type { Action } from '#lib/config-forms/definitions/action';
import type { StoredObject, StoredPiece } from '#lib/documents/config-document';
import { decodePage } from './decode-page';

useActions();

beforeEach(() => {
  // Unknown kinds are reported by an error thrown from a timer. With fake timers it is thrown
  // inside runAllTimers, where a test can catch it.
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => vi.useRealTimers());

const piece = (kind: string, object: StoredObject = {}): StoredPiece => ({ class: kind, object });
const decode = (...elements: unknown[]) =>
  firstValueFrom(
    decodePage({
      class: 'PageBasic',
      object: { route: 'home', elements: elements as StoredPiece[] },
    }),
  );

it('leaves out the elements that it does not know, and says which', async () => {
  const label = piece('Label', { id: 'label' });
  const group = piece('GroupContainer', { id: 'group', elements: [piece('Newer'), label] });
  // "Newest" goes together with the label inside it, whereas the known group stays and loses only
  // its "Newer" child.
  const page = await decode(piece('Newest', { elements: [label] }), group, label);
  expect(page.elements).toMatchObject([
    { id: 'group', elements: [{ id: 'label' }] },
    { id: 'label' },
  ]);
  expect(() => vi.runAllTimers()).toThrow(/"home".*Newest, Newer/);
});

it('cannot show a page of an unknown kind', async () => {
  // Here the page itself is unknown, so nothing known remains and the first decoding error is
  // passed on.
  const page = decodePage({ class: 'Newer', object: { route: 'home' } });
  await expect(firstValueFrom(page)).rejects.toThrow('Newer');
});

// An unknown action or field replaces the list by a single refusing action, so not even an "a"
// that stands before it runs. A switched-off action is simply left out. An unknown condition
// becomes one that is never fulfilled, which skips its own action and lets "b" run.
it.each([
  { what: 'an unknown action', actions: [piece('Newer'), 'b'], runs: [], isRefused: true },
  {
    what: 'one that is switched off',
    actions: [piece('Newer', { activation: false }), 'b'],
    runs: ['b'],
  },
  {
    what: 'one with an unknown part',
    actions: ['a', piece('SubmitForm', { fields: [piece('Newer')] })],
    runs: [],
    isRefused: true,
  },
  {
    what: 'an unknown condition',
    actions: [piece('DisplayToast', { text: 'a', executionConditions: [piece('Newer')] }), 'b'],
    runs: ['b'],
  },
])('runs of a list with $what: $runs', async ({ actions, runs, isRefused = false }) => {
  const stored = actions.map((each) =>
    typeof each === 'string' ? piece('DisplayToast', { text: each }) : each,
  );
  const page = await decode(
    piece('Button', { actionList: piece('ActionList', { actions: stored }) }),
  );
  const ran: string[] = [];
  let error: unknown;
  const list = (page.elements[0] as unknown as { actionList: { actions: Action[] } }).actionList;
  TestBed.inject(ActionService)
    .executeActions(list.actions)
    .subscribe({
      next: ({ executed }) =>
        ran.push(...executed.map(({ action }) => (action as unknown as { text: string }).text)),
      error: (failure: unknown) => (error = failure),
    });
  expect(ran).toEqual(runs);
  // Without a failure the variable stays undefined, which String turns into the text 'undefined'.
  expect(String(error)).toMatch(isRefused ? /"Newer"/ : 'undefined');
});
