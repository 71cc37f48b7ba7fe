/*
 * Puts entries in by writeLog and writeLocalLog and takes them out by getAll, mostly through the
 * whole way of JSON text and storage. Some tests replace the storage methods, to hand out damaged
 * text or to fail; the last ones reach the log through the error handler and the console hook. The
 * project code and the metadata are static and end up in entries, so they are reset after each
 * test.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { LogWriter } from '#variant/shared/log/log-writer';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { AppErrorHandler } from './app-error-handler';
import type { LogEntry } from './log-writer.common';

useTestPlatform();

beforeEach(async () => {
  // This has to come before whenRead, which opens the files anew when it finds none. Once they are
  // read, entries are stored within the call that logs them, and the tests need not wait.
  delete (globalThis as { deviceLogFiles?: unknown }).deviceLogFiles;
  await LogWriter.whenRead();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
});
afterEach(() => {
  StaticConfig.config = StaticConfig.getBaseEmpty();
  LogWriter.currentMetaData = undefined;
  vi.restoreAllMocks();
});

const synchronized = () => LogWriter.getAll('synchronized', null);
const messages = () => synchronized().map((entry) => entry.message);

function writeLogs(count: number): void {
  for (let number = 1; number <= count; number++) {
    LogWriter.writeLog('Info', `entry ${number}`);
  }
}

it('writes an entry with its data as JSON text', () => {
  // JSON.stringify throws on an object that holds itself. The entry is written all the same, with
  // a fixed text for its data.
  const cycle: { self?: unknown } = {};
  cycle.self = cycle;
  const cases: [unknown, string | undefined][] = [
    [undefined, undefined],
    [null, 'null'],
    ['abc', '"abc"'],
    [{ failure: new Error('no signal') }, '{"failure":"Error: no signal"}'],
    [
      new HttpErrorResponse({ status: 401, error: 'private' }),
      expect.not.stringContaining('private'),
    ],
    [cycle, 'no possible to stringify'],
  ];
  for (const [data] of cases) {
    LogWriter.writeLog('Synchro', 'message', data);
  }
  expect(synchronized().map((entry) => entry.data)).toEqual(cases.map(([, text]) => text));
  // toEqual takes a missing key for one that is undefined, so it can't tell that an entry without
  // data has no such key at all.
  expect('data' in synchronized()[0]).toBe(false);
});

it('keeps the local log apart and without data', () => {
  LogWriter.currentMetaData = 'team: 4 ';
  LogWriter.writeLocalLog('Migration', 'message');
  expect(synchronized()).toEqual([]);
  expect(LogWriter.getAll('local', null)).toMatchObject([
    { code: null, type: 'Migration', message: 'message', data: null, metaData: 'team: 4 ' },
  ]);
});

it('gives the oldest hundred entries, of one project or of all', () => {
  writeLogs(60);
  StaticConfig.config.code = '1234';
  writeLogs(60);
  // Of the 120 stored entries getAll gives 100. It picks the project before it counts: the oldest
  // hundred hold just 40 entries of 1234, yet all 60 are given.
  expect(synchronized()).toHaveLength(100);
  expect(LogWriter.getAll('synchronized', '1234')).toHaveLength(60);

  LogWriter.clearAll('synchronized', '1234');
  expect(synchronized().map((entry) => entry.code)).toEqual(Array(60).fill(null));
  LogWriter.clearAll('synchronized', null);
  expect(synchronized()).toEqual([]);
});

it('drops the oldest entries when it grows too long', () => {
  const text = 'x'.repeat(30_000);
  // Three entries of this length fit and four do not, so writing d pushes out a and nothing more.
  ['a', 'b', 'c', 'd'].forEach((name) => LogWriter.writeLog('Info', name, text));
  expect(messages()).toEqual(['b', 'c', 'd']);
});

it('shortens an entry that would fill the log alone', () => {
  writeLogs(2);
  // The photo alone is as long as the limit. Dropping older entries would not make room for it, so
  // its data is cut and both small entries stay.
  LogWriter.writeLog('PageChange', 'large', { photo: 'x'.repeat(LogWriter.lengthLimit) });
  expect(messages()).toEqual(['entry 1', 'entry 2', 'large']);
  // The cut data is still valid JSON, but of a text: parsing gives the beginning of the former
  // JSON with … at its end, not a record.
  expect(JSON.parse(synchronized()[2].data ?? '')).toMatch(/^{"photo":"x+…$/);
});

it('forgets exactly the entries that were sent', () => {
  writeLogs(101);
  // These are the oldest 100 of 101. Entry 101 was not among them and has to stay, like the one
  // written afterwards.
  const sent: LogEntry[] = synchronized();
  LogWriter.writeLog('Info', 'written during the upload');
  LogWriter.clearEntries('synchronized', sent);
  expect(messages()).toEqual(['entry 101', 'written during the upload']);
});

it('says so when its content is damaged, and begins anew with the next entry', () => {
  // The array breaks off inside a key and can't be parsed. The reader gets one entry that says so,
  // under the code it asked for, instead of an exception.
  vi.spyOn(LogWriter, 'readWholeContent').mockReturnValue('[{"cut');
  expect(LogWriter.getAll('synchronized', '1234')).toMatchObject([
    { code: '1234', type: 'ContentNotParsable', message: 'Log content is not parsable' },
  ]);
  const write = vi.spyOn(LogWriter, 'writeWholeContent');
  writeLogs(1);
  // One entry means that the notice given by getAll is not stored along with the new one.
  expect(write.mock.lastCall?.[1]).toHaveLength(1);
});

it('does not stop what it logs when it cannot write', () => {
  // A browser throws an error of this name when its storage is full.
  vi.spyOn(LogWriter, 'writeWholeContent').mockImplementation(() => {
    throw new Error('QuotaExceededError');
  });
  expect(() => writeLogs(1)).not.toThrow();
});

it.each([
  { name: 'an error', error: new TypeError('x is undefined'), message: 'x is undefined' },
  { name: 'a text', error: 'The server is busy', message: 'The server is busy' },
  { name: 'no error at all', error: null, message: undefined },
])('logs $name that nobody caught, and passes it on', ({ error, message }) => {
  vi.useFakeTimers();
  new AppErrorHandler().handleError(error);
  // The error is thrown again from a timer, which the fake timers run inside this try. As the
  // variable starts undefined, the case with null also fails unless null was really thrown.
  let passedOn: unknown;
  try {
    vi.runAllTimers();
  } catch (caught) {
    passedOn = caught;
  }
  vi.useRealTimers();
  expect(passedOn).toBe(error);
  expect(synchronized()).toMatchObject([{ type: 'Uncaught' }]);
  expect(messages()).toEqual([message]);
});

describe('the error output of the console', () => {
  const original = console.error;
  // The hook assigns console.error itself, and restoreAllMocks doesn't undo an assignment.
  afterEach(() => (console.error = original));

  it('enters the log, once after a restart too', async () => {
    // The mock must be in place before the import, as the hook prints through the function that it
    // finds then.
    const print = (console.error = vi.fn());
    await import('./console-error-hook');
    console.error('failed', { id: 4 }, 'more');
    console.error('no data', 0);
    console.error();
    expect(print.mock.calls).toEqual([['failed', { id: 4 }, 'more'], ['no data', 0], []]);
    // The first argument becomes the message and the second the data; "more" is printed but not
    // logged. A second argument of 0 is logged as null, just like a missing one.
    expect(synchronized().map((entry) => [entry.type, entry.message, entry.data])).toEqual([
      ['ConsoleError', 'failed', '{"id":4}'],
      ['ConsoleError', 'no data', 'null'],
      ['ConsoleError', undefined, 'null'],
    ]);

    // With the modules reset, the import runs the hook a second time, on a console.error that is
    // already replaced.
    vi.resetModules();
    await import('./console-error-hook');
    const writeBefore = vi.spyOn(LogWriter, 'writeLog');
    console.error('restarted');
    expect(print).toHaveBeenCalledTimes(4);
    // The spy sits on the writer that was loaded first. No call there shows that the new hook took
    // the place of the old one; wrapped around it, each error would be logged twice.
    expect(writeBefore).not.toHaveBeenCalled();
  });
});
