/*
 * Runs the device log on a database in memory and watches what it tells the terminal. Both tests
 * share one log, so the second starts with the lines that the first one stored.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { openDatabase } from '../database.ts';
import { DeviceLog } from './device-log.ts';

afterEach(() => vi.restoreAllMocks());

const database = openDatabase(':memory:');
const deviceLog = new DeviceLog(database);

it('tells errors of devices with their time and project, and not a hundred times', () => {
  const terminal = vi.spyOn(console, 'warn').mockReturnValue();
  const timestamp = new Date(2027, 0, 2, 13, 5).getTime();
  const line = {
    code: 'garden01',
    timestamp,
    type: 'ConsoleError',
    message: 'No \u001b[2Jroom',
    data: 'null',
  };
  // The same error comes 15 times and is told at counts 1 and 10, whose logarithms are whole. The
  // page changes are stored but not told.
  for (let device = 0; device < 15; device++) {
    deviceLog.add([{ ...line, type: 'PageChange' }, line]);
  }
  deviceLog.add([{ type: 'Uncaught', message: { status: 500 }, data: '"Error"' }]);
  expect(terminal.mock.calls.flat()).toEqual([
    '\n2027-01-02 13:05:00 garden01: No  [2Jroom',
    '\n2027-01-02 13:05:00 garden01: No  [2Jroom (10 times today)',
    expect.stringMatching(/:\d\d \{"status":500\} "Error"$/),
  ]);
});

it('keeps the newest lines', () => {
  deviceLog.add(Array.from({ length: 10_010 }, (_, message) => ({ type: 'Info', message })));
  // SQLite takes `line` from the row with the smallest id. Of messages 0 to 10,009 the newest
  // 10,000 begin at 10.
  const { count, oldest } = database
    .prepare('SELECT COUNT(*) AS count, line AS oldest, MIN(id) FROM device_log')
    .get()!;
  expect([count, oldest]).toEqual([10_000, '{"type":"Info","message":10}']);
});
