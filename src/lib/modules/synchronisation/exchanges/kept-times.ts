import type { SqlStatement } from '#platform';

// Most back ends keep the times that documents are sent with. Where one is known to, only its time tells a new document of
// this device from one that somebody else has filed with the same words. `xxxKeptTimes` names the tables.

export const CREATE_KEPT_TIMES =
  'CREATE TABLE IF NOT EXISTS xxxKeptTimes (tableName TEXT PRIMARY KEY) WITHOUT ROWID';

/** Notes it if it is proven, and reads in the end whether it ever was. */
export function getKeptTimesStatements(table: string, isProven: boolean): SqlStatement[] {
  const parameters = [table];
  return [
    ...(isProven ? [{ sql: 'INSERT OR IGNORE INTO xxxKeptTimes VALUES (?)', parameters }] : []),
    { sql: 'SELECT * FROM xxxKeptTimes WHERE tableName = ?', parameters },
  ];
}
