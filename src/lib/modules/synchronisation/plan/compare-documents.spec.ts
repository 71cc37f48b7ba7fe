/*
 * Checks how the two sides of a document are weighed by their times, first without an exchange and
 * then with one. Every case lays its own values over a fresh default row, so it names only what
 * matters to it. The verdict is only half of the outcome: the comparison also rewrites times in
 * the documents it gets, and the last tests look at those.
 */
import type { StoredDocument } from '#lib/documents/document-types';
import { compareDocuments } from './compare-documents';

const T = 1_700_000_000;

function compare(
  local: Partial<StoredDocument>,
  web: Record<string, unknown>,
  exchange?: { time: number; isChanged: boolean },
) {
  // Stays in a variable because the comparison may redate it: the time answered below is read
  // after the call.
  const row = { xxx_id: 1, xxx_table: 'visit', xxx_last_update: T, xxx_deleted: 0, ...local };
  const verdict = compareDocuments(row, web, exchange);
  return { verdict, localTime: row.xxx_last_update };
}

// Without an exchange a lead here must exceed 10 seconds and one there 30, so T + 10 and T - 30
// still tie. A missing time becomes NaN and ties, but null becomes 0 and loses. A local time of
// exactly 1 yields even to 0.
it.each([
  [{ xxx_last_update: T + 11 }, { xxx_last_update: T }, 'localMoreRecent'],
  [{ xxx_last_update: T + 10 }, { xxx_last_update: T }, 'SameTime'],
  [{ xxx_last_update: T - 30 }, { xxx_last_update: T }, 'SameTime'],
  [{ xxx_last_update: T - 31 }, { xxx_last_update: T }, 'webMoreRecent'],
  [{ xxx_last_update: T }, { xxx_last_update: T * 1000 }, 'SameTime'],
  [{ xxx_last_update: T * 1000 }, { xxx_last_update: T + 31 }, 'webMoreRecent'],
  [{ xxx_last_update: 1 }, { xxx_last_update: 0 }, 'webMoreRecent'],
  [{}, {}, 'SameTime'],
  [{}, { xxx_last_update: null }, 'localMoreRecent'],
  // Deleted on either side.
  [{ xxx_deleted: 1, xxx_last_update: T + 99 }, { xxx_last_update: T }, 'localDeleted'],
  [{ xxx_deleted: 1 }, { xxx_last_update: T + 99, xxx_deleted: 1 }, 'SameTime'],
  [{ xxx_last_update: T + 10 }, { xxx_last_update: T, xxx_deleted: 1 }, 'webMoreRecent'],
  [{ xxx_last_update: T + 11 }, { xxx_last_update: T, xxx_deleted: 1 }, 'localMoreRecent'],
])('judges %j and %j by their times: %s', (local, web, verdict) => {
  expect(compare(local, web).verdict).toBe(verdict);
});

// An unchanged row is judged by the time of the exchange, so its own T + 3600 has no effect. Once
// it has changed, one second decides: T + 42 beats T + 41, and T + 40 does not.
it.each([
  { here: 'unchanged', there: 'unchanged', local: T, web: T, verdict: 'SameTime' },
  { here: 'unchanged', there: 'hardly later', local: T, web: T + 1, verdict: 'webMoreRecent' },
  { here: 'unchanged', there: 'put back', local: T, web: T - 11, verdict: 'localMoreRecent' },
  {
    here: 'dated by another clock',
    there: 'unchanged',
    local: T + 3600,
    web: T,
    verdict: 'SameTime',
  },
  { here: 'changed', there: 'unchanged', local: T, web: T, verdict: 'localMoreRecent' },
  { here: 'changed', there: 'later', local: T + 40, web: T + 41, verdict: 'webMoreRecent' },
  { here: 'changed', there: 'earlier', local: T + 42, web: T + 41, verdict: 'localMoreRecent' },
])('lets the later change count: $here here, $there there', ({ here, local, web, verdict }) => {
  const exchange = { time: T, isChanged: here === 'changed' };
  expect(compare({ xxx_last_update: local }, { xxx_last_update: web }, exchange).verdict).toBe(
    verdict,
  );
});

it('dates a change so that other devices hear of it, and no earlier than it was made', () => {
  // T + 5 wins as the only change, but is raised to T + 31, just beyond the lead of 30 seconds. T
  // + 90 is later than that and stays.
  const exchange = { time: T, isChanged: true };
  expect(compare({ xxx_last_update: T + 5 }, { xxx_last_update: T }, exchange).localTime).toBe(
    T + 31,
  );
  expect(compare({ xxx_last_update: T + 90 }, { xxx_last_update: T }, exchange).localTime).toBe(
    T + 90,
  );
  expect(compare({ xxx_last_update: T + 11 }, { xxx_last_update: T }).localTime).toBe(T + 31);
});

it('converts milliseconds in place', () => {
  const web = { xxx_last_update: T * 1000 + 500 };
  compare({}, web);
  expect(web.xxx_last_update).toBe(T + 0.5);
});
