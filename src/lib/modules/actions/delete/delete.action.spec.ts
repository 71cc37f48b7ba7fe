/*
 * Checks that running Delete yields one error report, and that building it without a database
 * fails only off the web.
 */
import { createAction, execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { Config } from '#lib/shared/config';

useActions();

it('says that it deletes nothing', () => {
  expect(execute('Delete', { database: 'visit' })).toMatchObject({
    isFinished: true,
    reports: [{ result: 'error', errorMessages: 'Delete does not delete documents' }],
  });
});

it('needs a table on a phone', () => {
  // Building is wrapped in a function so that expect can catch what the constructor throws.
  const decode = expect(() => createAction('Delete'));
  if (Config.IS_WEB) {
    decode.not.toThrow();
  } else {
    decode.toThrow('Delete database is required.');
  }
});
