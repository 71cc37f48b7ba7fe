/*
 * Runs work in the zone of a bare application and records the value of `state` whenever
 * `onMicrotaskEmpty` fires, the signal on which Angular checks the page. Work turns `state` from
 * 'old' to 'new', so the list tells both how many checks there were and whether they came before
 * or after the change. Errors go to a mocked `ErrorHandler`, which shows which of them the zone
 * hands on and which it leaves to the caller. `nextTask` serves as the wait for microtasks, since
 * its message arrives after they have run.
 */
import { ApplicationRef, ErrorHandler, NgZone } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { nextTask } from '#lib/shared/utils/next-task';
import { provideChecks } from './checking-zone';

/** The state of the application at each check of its page. */
let checks: unknown[];
let state: unknown;
let zone: NgZone;
let application: ApplicationRef;
const handleError = vi.fn();

beforeEach(async () => {
  application = await createApplication({
    providers: [provideChecks(), { provide: ErrorHandler, useValue: { handleError } }],
  });
  zone = application.injector.get(NgZone);
  // Lets the checks that belong to the start pass before recording begins.
  await nextTask();
  state = 'old';
  // The zone of the test before may still have something to do.
  const ownChecks: unknown[] = [];
  zone.onMicrotaskEmpty.subscribe(() => ownChecks.push(state));
  checks = ownChecks;
  handleError.mockClear();
});

// One example destroys its application itself.
afterEach(() => application.destroyed || application.destroy());

function change(): void {
  state = 'new';
}

/**
 * The examples share this target, so each has to take its listeners off again, through `once` or
 * by hand.
 */
const target = new EventTarget();
const notify = () => target.dispatchEvent(new Event('change'));

describe('a checked zone', () => {
  it.each<[string, () => unknown]>([
    ['a promise', () => Promise.resolve().then(change)],
    ['a failed promise', () => Promise.reject(new Error('lost')).catch(change)],
    ['a microtask', () => queueMicrotask(change)],
    [
      'a chain of functions that wait',
      async () => {
        // Promises returned from functions take several turns of the microtask queue to settle. A
        // check after the first turn would record 'old'.
        const wait = async () => nextTurn();
        const nextTurn = () => Promise.resolve().then(() => Promise.resolve());
        await wait();
        await Promise.all([wait(), wait()]);
        change();
      },
    ],
  ])('checks once, after all that goes on at once behind %s', async (_, work) => {
    zone.run(work);
    // The check does not happen within `run`. A task later the whole chain is done, and a single
    // 'new' shows one check that came after the change.
    expect(checks).toEqual([]);
    await nextTask();
    expect(checks).toEqual(['new']);
  });

  it.each<[string, () => unknown]>([
    ['a timer', () => setTimeout(change)],
    ['a timer with parameters', () => setTimeout((text: string) => (state = text), 0, 'new')],
    ['an event', () => target.addEventListener('change', change, { once: true })],
    [
      'an event for an object',
      () => target.addEventListener('change', { handleEvent: change }, { once: true }),
    ],
    ['a promise that waits', () => nextTask().then(change)],
  ])('checks when the work begins, and again after %s', async (_, work) => {
    zone.run(() => void work());
    // Gives the timers and the message time to arrive; the event cases get their turn with
    // `notify`.
    await new Promise((resolve) => setTimeout(resolve, 5));
    notify();
    // The first entry belongs to `run`, which ends with nothing changed yet. Nothing is awaited
    // after `notify`, so the check that follows a listener must be done before `dispatchEvent`
    // returns.
    expect(checks).toEqual(['old', 'new']);
  });

  it('does not check after work outside of it', async () => {
    zone.runOutsideAngular(() => {
      setTimeout(change);
      target.addEventListener('change', change, { once: true });
      return Promise.resolve().then(change);
    });
    notify();
    await new Promise((resolve) => setTimeout(resolve, 5));
    // The change did happen, so the empty list means that no check followed it, not that the work
    // failed to run.
    expect(state).toBe('new');
    expect(checks).toEqual([]);
  });

  it('rests although each check begins to wait for something', async () => {
    const never = new Promise(() => undefined);
    // Each check enters the zone again and waits for a promise that never settles. If that called
    // for another check, the page would be checked without end.
    zone.onMicrotaskEmpty.subscribe(() => void zone.run(() => never.then(change)));
    zone.run(change);
    await nextTask();
    expect(checks).toEqual(['new']);
    expect(zone.isStable).toBe(true);
  });

  it('tells a listener once, and no more when it is removed anywhere', () => {
    const listener = vi.fn(function (this: unknown) {
      expect(this).toBe(target);
    });
    zone.run(() => {
      target.addEventListener('change', listener);
      // An event target keeps the same listener once per event type, and that has to hold for
      // listeners added in the zone too: one call, not two.
      target.addEventListener('change', listener);
      target.addEventListener('other', listener);
    });
    notify();
    expect(listener).toHaveBeenCalledTimes(1);
    // This removal happens outside the zone, the later one for `other` inside it; both must find
    // what was added inside. The count goes from 1 to 2 through `other` and stays there.
    target.removeEventListener('change', listener);
    notify();
    target.dispatchEvent(new Event('other'));
    expect(listener).toHaveBeenCalledTimes(2);
    zone.run(() => target.removeEventListener('other', listener));
    target.dispatchEvent(new Event('other'));
    expect(listener).toHaveBeenCalledTimes(2);
  });

  it('hands on errors that nobody waits for', async () => {
    const failure = new Error('broken');
    const fail = () => {
      throw failure;
    };
    zone.run(() => {
      target.addEventListener('change', fail, { once: true });
      setTimeout(fail);
    });
    notify();
    await new Promise((resolve) => setTimeout(resolve, 5));
    // Stands for a promise that failed with nobody listening. It must be cancelable, or
    // `defaultPrevented` would stay false whatever the handler does.
    const rejection = Object.assign(new Event('unhandledrejection', { cancelable: true }), {
      reason: failure,
    });
    dispatchEvent(rejection);
    // One call each for the listener, the timer and the rejection.
    expect(handleError.mock.calls).toEqual([[failure], [failure], [failure]]);
    expect(rejection.defaultPrevented).toBe(true);
    application.destroy();
    // The window outlives the application, so its listener has to go with `destroy`; the count
    // stays at 3.
    dispatchEvent(rejection);
    expect(handleError).toHaveBeenCalledTimes(3);
  });

  it('leaves errors to those who wait for them', async () => {
    const fail = () => {
      throw new Error('broken');
    };
    // Whoever awaits the promise or catches around `run` gets the error, and the `ErrorHandler` is
    // not told a second time.
    await expect(zone.run(() => Promise.resolve().then(fail))).rejects.toThrow('broken');
    expect(() => zone.run(fail)).toThrow('broken');
    expect(handleError).not.toHaveBeenCalled();
  });
});
