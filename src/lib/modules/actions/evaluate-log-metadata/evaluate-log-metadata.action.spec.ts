/*
 * Runs EvaluateLogMetadata and compares the log text before and after, for values that come at
 * once, stay open, fail or never come.
 */
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { LogWriter } from '#variant/shared/log/log-writer';

useActions();
// The text is static and outlives a test, so it is reset here.
afterEach(() => (LogWriter.currentMetaData = undefined));

const entries = (...pairs: [string, string][]) => ({
  metaData: pairs.map(([name, evalValue]) => ({ name, evalValue })),
});

// Each value is followed by a space, so the empty value of 'a' leaves two spaces after its colon.
// The two values of 'c' give two pieces, and an empty or missing list keeps the old text.
it.each([
  [entries(['user', '"Ann"'], ['site', '12']), 'user: Ann site: 12 '],
  [entries(['a', ''], ['b', 'null'], ['c', 'rxjs.of(1, 2)']), 'a:  b: null c: 1 c: 2 '],
  [entries(), 'before'],
  [{}, 'before'],
])('%j makes %j of the text before', (values, text) => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  LogWriter.currentMetaData = 'before';
  expect(execute('EvaluateLogMetadata', values).reports).toMatchObject([{ result: 'success' }]);
  expect(LogWriter.currentMetaData).toBe(text);
});

// The source emits 1 and never completes, yet the action must finish with that value.
it('takes the present value of one that goes on', async () => {
  const outcome = execute('EvaluateLogMetadata', entries(['a', 'rxjs.concat([1], rxjs.NEVER)']));
  await vi.waitFor(() => expect(outcome.isFinished).toBe(true));
  expect(LogWriter.currentMetaData).toBe('a: 1 ');
});

it('keeps the text when an expression fails late, or never ends', () => {
  LogWriter.currentMetaData = 'before';
  expect(
    execute('EvaluateLogMetadata', entries(['a', 'rxjs.throwError(() => "late")'])).error,
  ).toBe('late');
  expect(execute('EvaluateLogMetadata', entries(['a', 'rxjs.NEVER'])).isFinished).toBe(false);
  expect(LogWriter.currentMetaData).toBe('before');
});
