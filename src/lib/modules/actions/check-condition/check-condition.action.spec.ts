/*
 * Runs CheckCondition with expressions of different outcomes and with an unknown type.
 */
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';

useActions();

// The first value decides by its truthiness: "false" is a non-empty string and succeeds, 2 - 2 is
// 0 and fails. The concat gives 1 first, so neither the 0 nor the endless NEVER after it matters.
it.each([
  ['selectedDocument.count > 1', 'success'],
  ['"false"', 'success'],
  ['selectedDocument.count - 2', 'error'],
  ['', 'error'],
  ['nobody', 'error'],
  ['rxjs.throwError(() => "late")', 'error'],
  ['rxjs.concat([1, 0], rxjs.NEVER)', 'success'],
  ['rxjs.EMPTY', 'error'],
])('%j gives %s', (evalValue, result) => {
  // A failing expression is logged by the action, which would clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const context = { selectedDocument: { count: 2 } };
  const { reports, isFinished } = execute(
    'CheckCondition',
    { type: 'evalValue', evalValue },
    context,
  );
  expect(reports).toMatchObject([{ result, resultComplement: '' }]);
  expect(isFinished).toBe(true);
});

it('fails for a type that it does not know', () => {
  expect(execute('CheckCondition', { type: 'guess' }).error).toBeInstanceOf(Error);
});
