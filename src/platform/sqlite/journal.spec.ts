/*
 * Tests the search for damage on a journal that SQLite itself has written. The cases cut copies of
 * it, flip single bits or lay a newer journal over it, at positions counted from its known layout.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isJournalDamaged } from './journal';

/**
 * Page n, counted from 0, begins at 32 + n * PAGE, and adding half a PAGE hits its content.
 */
const PAGE = 24 + 8192;

/** The journal of a database in which four transactions have changed two pages each. */
function writeJournal(): Uint8Array {
  const folder = mkdtempSync(join(tmpdir(), 'journal-'));
  // The builder knows no module of this name yet.
  const { DatabaseSync } = createRequire(import.meta.url)(
    'node:sqlite',
  ) as typeof import('node:sqlite');
  const database = new DatabaseSync(join(folder, 'main'));
  database.exec('PRAGMA page_size = 8192; PRAGMA journal_mode = WAL');
  database.exec(' CREATE TABLE a (x); CREATE TABLE b (x)');
  // Empties the journal, so that it holds just the 4 * 2 pages of the loop.
  database.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  for (let count = 0; count < 4; count++) {
    database.exec('BEGIN; INSERT INTO a VALUES (1); INSERT INTO b VALUES (1); COMMIT');
  }
  // Has to be read before closing, which removes the journal.
  const journal = new Uint8Array(readFileSync(join(folder, 'main-wal')));
  database.close();
  rmSync(folder, { recursive: true });
  return journal;
}

const journal = writeJournal();
/**
 * Changes a copy, so the cases don't disturb each other.
 */
const flip = (position: number) => journal.with(position, journal[position] ^ 4);

// A flip in page 6 spares page 7, but no transaction has ended from the gap on, so only the last
// one is lost. A flip in page 5 hits the end of the third transaction, and the whole page 6 behind
// it proves damage.
it.each([
  { what: 'is whole', now: journal, isDamaged: false },
  { what: 'is empty', now: new Uint8Array(), isDamaged: false },
  { what: 'was cut off', now: journal.slice(0, 32 + 7.5 * PAGE), isDamaged: false },
  { what: 'lacks a page of the last transaction', now: flip(32 + 6.5 * PAGE), isDamaged: false },
  { what: 'has a flipped bit in its head', now: flip(9), isDamaged: true },
  { what: 'has a flipped bit in its marks', now: flip(17), isDamaged: true },
  { what: 'has one in the first page', now: flip(32 + 0.5 * PAGE), isDamaged: true },
  { what: 'has one in the mark of a page', now: flip(32 + 2 * PAGE + 9), isDamaged: true },
  { what: 'has one in the end of a transaction', now: flip(32 + 5.5 * PAGE), isDamaged: true },
  {
    what: 'is begun anew over an older one',
    now: (() => {
      const anew = writeJournal();
      const both = new Uint8Array(journal);
      both.set(anew.subarray(0, 32 + 2 * PAGE));
      return both;
    })(),
    isDamaged: false,
  },
])('tells whether a journal that $what has lost something', ({ now, isDamaged }) => {
  expect(journal).toHaveLength(32 + 8 * PAGE);
  expect(isJournalDamaged(now)).toBe(isDamaged);
});
