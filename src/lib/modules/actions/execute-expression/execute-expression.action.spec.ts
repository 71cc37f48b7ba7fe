import { execute, useActions } from '#lib/actions/framework/testing/test-actions';

useActions();

it.each([
  ['formData.note = currentRoute', 1],
  ['rxjs.of(1, 2, 3)', 3],
  ['rxjs.EMPTY', 0],
  ['1 +', 1],
  ['', 1],
])('%j gives %i reports', (expression, count) => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const outcome = execute(
    'ExecuteExpression',
    { expression },
    { formData: {} as never, currentRoute: '' },
  );
  expect(outcome.isFinished).toBe(true);
  expect(outcome.reports.map(({ result }) => result)).toEqual(Array(count).fill('success'));
});

it('changes the context of the run', () => {
  const context = { currentRoute: 'home', formData: { formId: 'f' } as never };
  execute('ExecuteExpression', { expression: 'formData.note = currentRoute' }, context);
  expect(context.formData).toEqual({ formId: 'f', note: 'home' });
});
