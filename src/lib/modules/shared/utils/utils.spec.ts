/*
 * Tests the small helpers of this folder against fake timers, which also drive `Date.now()`, so
 * that pauses and measured times are exact to the millisecond. The stopwatches live in a static
 * map that outlasts a test, so each example uses a name of its own. What the helpers do is read
 * from what they leave behind: a flag, a printed line, a copy, a mark on a control or the order of
 * entries in a list.
 */
import { FormArray, FormControl, FormGroup } from '@angular/forms';
import { of, Subject } from 'rxjs';
import { AvoidTapOnParentService } from './avoid-tap-on-parent.service';
import { Clone } from './clone';
import { markFormGroupSubmitted } from './mark-form-group-submitted';
import { PerformanceService } from './performance.service';
import { switchMapIf, tapIf, tapOnSubscribe } from './tap-if';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the tap guard', () => {
  it('ends 200 ms after the first tap, whatever follows', () => {
    const guard = new AvoidTapOnParentService();
    guard.temporarilyIgnoreTap();
    vi.advanceTimersByTime(150);
    // This sets a second timer for 350 ms, but the one from the first tap still fires at 200 ms
    // and ends the pause.
    guard.temporarilyIgnoreTap();
    expect(guard.ignoreTap).toBe(true);
    vi.advanceTimersByTime(50);
    expect(guard.ignoreTap).toBe(false);
  });

  it('can be ended at once', () => {
    const guard = new AvoidTapOnParentService();
    guard.temporarilyIgnoreTap();
    guard.removeIgnoreTap();
    expect(guard.ignoreTap).toBe(false);
  });
});

describe('a timer', () => {
  let print: ReturnType<typeof vi.spyOn>;
  beforeEach(() => (print = vi.spyOn(console, 'log').mockImplementation(() => undefined)));

  it('adds up its laps, prints them and is gone', () => {
    PerformanceService.launch('load');
    vi.advanceTimersByTime(1000);
    PerformanceService.stop('load');
    // These 4 seconds lie between a stop and the next start, so they stay out of the total: 1000 +
    // 500 ms make 1.5 s.
    vi.advanceTimersByTime(4000);
    PerformanceService.lauchOrRestart('load');
    vi.advanceTimersByTime(500);
    PerformanceService.stopAndDisplayResult('load');
    expect(print).toHaveBeenCalledWith('*** Timer load, duration: 1.5 s');
    // Printing without `keep` has removed the timer, so a further stop finds none.
    expect(() => PerformanceService.stop('load')).toThrow('timer with id load does not exist');
  });

  it('prints the time since its latest start alone while it goes on', () => {
    PerformanceService.launch('page');
    vi.advanceTimersByTime(4);
    PerformanceService.displayResultAndContinue('page');
    // The timer was kept, so this only moves its latest start. The next result replaces the total
    // instead of adding to it: 2 s, not 2.004 s.
    PerformanceService.lauchOrRestart('page');
    vi.advanceTimersByTime(2000);
    PerformanceService.displayResultAndContinue('page');
    expect(print.mock.calls.flat()).toEqual([
      '*** Timer page, duration: 0.004 s',
      '*** Timer page, duration: 2 s',
    ]);
  });

  it('has no result before it stops', () => {
    PerformanceService.launch('open');
    expect(() => PerformanceService.displayResult('open')).toThrow(
      'timer with id open is not stoped',
    );
  });
});

describe('a deep copy', () => {
  const date = new Date(0);
  const run = () => 1;

  it('of data has neither functions nor dates', () => {
    // `JSON.stringify` asks a date for its text and leaves out members that are functions or
    // undefined.
    const copy = Clone.deepCloneNoFunctions({ list: [{ date }], run, none: undefined });
    expect(copy).toEqual({ list: [{ date: '1970-01-01T00:00:00.000Z' }] });
    // There is no JSON text for undefined, and `JSON.parse` would fail on the missing one, so the
    // copy returns early.
    expect(Clone.deepCloneNoFunctions(undefined)).toBeUndefined();
  });

  it('with functions shares nothing else', () => {
    // The node needs its own way of copying: taken apart like a record, it would no longer be an
    // element.
    const original = { list: [{ date }], run, node: document.createElement('b') };
    const copy = Clone.deepCloneWithFunctions(original);
    expect(copy).toEqual(original);
    expect(copy.run).toBe(run);
    expect(copy.list[0].date).not.toBe(date);
    expect(copy.node).not.toBe(original.node);
  });
});

it('marks the controls of a form as submitted, nested ones too', () => {
  const row = new FormGroup({ name: new FormControl('') });
  // The array holds its controls in a list, the groups hold theirs in records; the walk has to get
  // through both.
  const form = new FormGroup({ rows: new FormArray([row]) });
  markFormGroupSubmitted(form);
  expect([form.controls.rows, row, row.controls.name]).toEqual(
    Array(3).fill(expect.objectContaining({ submitted: true })),
  );
  // The mark goes to what lies below the given group, not to the group itself.
  expect(form).not.toHaveProperty('submitted');
});

describe('a conditional step', () => {
  it('calls its callbacks only while it is on, and passes everything on', () => {
    const seen: unknown[] = [];
    const see = (value: unknown) => void seen.push(value);
    for (const condition of [true, false]) {
      of(1)
        .pipe(tapIf(condition, see, see, () => see('end')))
        .subscribe((value) => see(`passed ${value}`));
    }
    // The first three entries come from the run with the condition on, where the callback sees the
    // value before the subscriber does. With it off the operator is `identity`, which leaves just
    // 'passed 1'.
    expect(seen).toEqual([1, 'passed 1', 'end', 'passed 1']);
  });

  it('follows the latest inner stream only while it is on', () => {
    const inner = [new Subject<string>(), new Subject<string>()];
    const seen: unknown[] = [];
    // Both values come at once, so the switch to the second subject has dropped the first before
    // either emits; 'inner 0' reaches nobody.
    of(0, 1)
      .pipe(switchMapIf(true, (index) => inner[index]))
      .subscribe((value) => seen.push(value));
    inner.forEach((stream, index) => stream.next(`inner ${index}`));
    of(5)
      .pipe(switchMapIf(false, () => of('unused')))
      .subscribe((value) => seen.push(value));
    expect(seen).toEqual(['inner 1', 5]);
  });

  it('runs its callback before each subscription', () => {
    const seen: string[] = [];
    // `defer` runs its function anew for each subscriber, hence two starts for two subscriptions.
    const stream = of('value').pipe(tapOnSubscribe(() => seen.push('start')));
    stream.subscribe((value) => seen.push(value));
    stream.subscribe((value) => seen.push(value));
    expect(seen).toEqual(['start', 'value', 'start', 'value']);
  });
});
