import { TestBed } from '@angular/core/testing';
import { EMPTY, NEVER, Subject, map, of, tap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ExecutionCondition } from '#lib/actions/helpers/execution-condition/execution-condition.definition';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { ActionService } from './action.service';

/** Knows only the expressions "true", "false" and the names of the context. */
const evalService = {
  getValue: (expression: string, context: Record<string, unknown> = {}) =>
    of(expression === 'true' || context[expression]),
};

let started: string[];
let contexts: Context[];
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  StaticServiceAccessor.setService('evalService', evalService);
  TestBed.configureTestingModule({ providers: [{ provide: EvalService, useValue: evalService }] });
  started = [];
  contexts = [];
});
afterEach(() => {
  vi.restoreAllMocks();
  StaticServiceAccessor.instanciatedServices.clear();
});

type Execution = (report: ActionReport) => Observable<ActionReport>;

/** An action that notes its start and answers success at once, unless told otherwise. */
function action(id: string, settings: Partial<Action> = {}, execution: Execution = of): Action {
  const piece = new Action();
  const defaults = { activation: true, queueGroup: 'default', queueOrder: 0 };
  return Object.assign(piece, defaults, { id }, settings, {
    execute: (_report: ActionsReport, context: Context) => {
      started.push(id);
      contexts.push(context);
      return execution(new ActionReport({ action: piece, result: 'success' }));
    },
  });
}

function condition(settings: Partial<ExecutionCondition>): ExecutionCondition {
  return { result: 'success', resultComplement: null, ...settings } as ExecutionCondition;
}

interface Run {
  report?: ActionsReport;
  error?: unknown;
  isFinished: boolean;
}

function run(actions: Action[], context?: Context): Run {
  const result: Run = { isFinished: false };
  TestBed.inject(ActionService)
    .executeActions(actions, context)
    .subscribe({
      next: (report) => (result.report = report),
      error: (error) => (result.error = error),
      complete: () => (result.isFinished = true),
    });
  return result;
}

it('runs a group in queue order, and one group after the other when none waits', () => {
  const { report } = run([
    action('a10', { queueOrder: '10' as never }),
    action('b1', { queueGroup: 'b', queueOrder: 1 }),
    action('a9', { queueOrder: 9 }),
    action('a9 too', { queueOrder: 9 }),
  ]);
  expect(started).toEqual(['a9', 'a9 too', 'a10', 'b1']);
  expect(JSON.parse(JSON.stringify(report))).toEqual({
    inProgressAction: 'b1',
    planned: ['a10', 'b1', 'a9', 'a9 too'],
    executed: ['a9', 'a9 too', 'a10', 'b1'],
    success: ['a9', 'a9 too', 'a10', 'b1'],
    error: [],
  });
});

it('goes on with other groups while one waits', () => {
  const dialog = new Subject<void>();
  const result = run([
    action('dialog', {}, (report) => dialog.pipe(map(() => report))),
    action('after', {
      executionConditions: [condition({ type: 'resultWithIdHasResult', actionId: 'other' })],
    }),
    action('other', { queueGroup: 'other' }),
  ]);
  expect(started).toEqual(['dialog', 'other']);
  expect(result.report).toBeUndefined();

  dialog.next();
  expect(started).toEqual(['dialog', 'other']);
  dialog.complete();
  expect(started).toEqual(['dialog', 'other', 'after']);
  expect(result.isFinished).toBe(true);
});

it.each([
  { activation: true, isRun: true },
  { activation: false, isRun: false },
  { activation: 'true', isRun: false },
  { activation: false, evalActivation: 'true', isRun: true },
  { activation: true, evalActivation: 'false', isRun: false },
  { activation: false, evalActivation: 'selectedDocument', isRun: true },
  { activation: true, evalActivation: '', isRun: true },
  { activation: true, isDismissed: true, isRun: false },
])('takes part by its activation: %j', ({ isRun, ...settings }) => {
  const { report } = run([action('a', settings as Partial<Action>)], { selectedDocument: {} });
  expect(started).toEqual(isRun ? ['a'] : []);
  expect(report?.planned).toHaveLength(isRun ? 1 : 0);
});

it('gives an empty list an empty report', () => {
  expect(run([])).toMatchObject({ isFinished: true, report: { planned: [], executed: [] } });
});

it('hands one context to all actions, and keeps the runs apart', () => {
  const context = { currentRoute: 'home' };
  run([action('a'), action('b', { queueGroup: 'b' })], context);
  run([action('c')]);
  expect(contexts.map((given) => given === context)).toEqual([true, true, false]);
  expect(contexts[2]).toEqual({ currentRoute: '_unknow', OriginElement: '_unknow' });
});

it('goes on after an action that reports an error or finds its conditions not met', () => {
  const { report } = run([
    action('a', {}, (success) =>
      of(success, { ...success, result: 'error' }, { ...success, result: '' }),
    ),
    action('b', { executionConditions: [condition({ type: 'eval', evalCondition: 'false' })] }),
    action('c'),
  ]);
  expect(started).toEqual(['a', 'c']);
  expect(report?.planned.map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(report?.executed.map(({ action: { id }, result }) => id + result)).toEqual([
    'asuccess',
    'aerror',
    'a',
    'csuccess',
  ]);
  expect([report?.success.length, report?.error.length]).toEqual([2, 1]);
});

describe('a failing action', () => {
  const failure = new Error('no network');

  it('stops every group and gives no report', () => {
    let isListenedTo = false;
    const waiting = NEVER.pipe(
      tap({ subscribe: () => (isListenedTo = true), unsubscribe: () => (isListenedTo = false) }),
    );
    const result = run([
      action('waiting', { queueGroup: 'first' }, () => waiting),
      action('failing', {}, () => throwError(() => failure)),
      action('next'),
      action('later', { queueGroup: 'later' }),
    ]);
    expect(result).toEqual({ error: failure, isFinished: false });
    expect(started).toEqual(['waiting', 'failing']);
    expect(isListenedTo).toBe(false);
    expect(console.warn).toHaveBeenCalledWith(
      'Error during execution action',
      'failing',
      'Action',
      failure.message,
      failure.stack,
    );
  });

  it('fails the run when it fails at once, or finds a condition that cannot be tested', () => {
    const throwing = () => {
      throw failure;
    };
    expect(run([action('a', {}, throwing)]).error).toBe(failure);
    const executionConditions = [condition({ type: 'formValid' })];
    expect(run([action('b', { executionConditions })]).error).toEqual(
      new Error('could not check "formValid" condition if no form submitted'),
    );
    expect(console.warn).not.toHaveBeenCalled();
  });

  it('may be a whole group that reports nothing', () => {
    const silent = () => EMPTY;
    expect(run([action('a', {}, silent)]).error).toBeDefined();
    expect(run([action('a', {}, silent), action('b')]).isFinished).toBe(true);
  });
});

describe('execution conditions', () => {
  const executed: Partial<ActionReport>[] = [
    { action: { id: 'a', tag: 'save' } as Action, result: 'success' },
    { action: { id: 'b', tag: 'save' } as Action, result: 'error', resultComplement: 'offline' },
    { action: { id: 'b', tag: 'send' } as Action, result: 'success' },
  ];

  function holds(conditions: Partial<ExecutionCondition>[], context: Context = {}): boolean {
    let answer = false;
    const piece = action('tested', { executionConditions: conditions.map(condition) });
    const { report } = run([]);
    Object.assign(report as ActionsReport, { executed });
    piece.hasToBeExecuted(report as ActionsReport, context).subscribe((value) => (answer = value));
    return answer;
  }

  it.each([
    ['atLeastOnResultWithTagHasResult', { actionTag: 'save' }, true],
    ['atLeastOnResultWithTagHasResult', { actionTag: 'send', result: 'error' }, false],
    ['allResultsWithTagHaveResult', { actionTag: 'save' }, false],
    ['allResultsWithTagHaveResult', { actionTag: 'send' }, true],
    ['allResultsWithTagHaveResult', { actionTag: 'none' }, false],
    ['noResultWithTagHasResult', { actionTag: 'send', result: 'error' }, true],
    ['noResultWithTagHasResult', { actionTag: 'save', result: 'error' }, false],
    ['noResultWithTagHasResult', { actionTag: 'none' }, false],
    ['resultWithIdHasResult', { actionId: 'a' }, true],
    ['resultWithIdHasResult', { actionId: 'b' }, false],
    ['resultWithIdHasResult', { actionId: 'none' }, false],
    ['resultWithIdDoesntHaveResult', { actionId: 'b' }, true],
    ['resultWithIdDoesntHaveResult', { actionId: 'none' }, false],
    ['resultWithIdHasResultAndComplement', { actionId: 'a' }, false],
    [
      'resultWithIdHasResultAndComplement',
      { actionId: 'b', result: 'error', resultComplement: 'offline' },
      true,
    ],
  ] as const)('%s %j: %s', (type, settings, expected) => {
    expect(holds([{ type, ...settings }])).toBe(expected);
  });

  it.each([
    { formInvalid: false, valid: true, notValid: false },
    { formInvalid: true, valid: false, notValid: true },
    { formInvalid: undefined, valid: false, notValid: false },
  ])('knows a form with formInvalid $formInvalid', ({ formInvalid, valid, notValid }) => {
    const context = { formData: { formInvalid } } as Context;
    expect(holds([{ type: 'formValid' }], context)).toBe(valid);
    expect(holds([{ type: 'formNotValid' }], context)).toBe(notValid);
  });

  it('must all hold, except those that are dismissed', () => {
    const met = { type: 'eval', evalCondition: 'true' } as const;
    const unmet = { type: 'eval', evalCondition: 'false' } as const;
    expect(holds([])).toBe(true);
    expect(holds([met, met])).toBe(true);
    expect(holds([met, unmet])).toBe(false);
    expect(holds([met, { ...unmet, isDismissed: true }])).toBe(true);
    expect(() => holds([{ type: 'guess' as never }])).toThrow(
      'executionConditions type "guess" is not valid',
    );
  });
});
