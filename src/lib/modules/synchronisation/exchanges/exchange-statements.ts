import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getLocalLink, lacksKey, sqlName } from '#lib/storage/database/table-columns';
import { CREATE_UNFINISHED, isFinishedSQL } from '#lib/storage/database/unfinished-rows';
import { CREATE_ROWS_BEFORE, FIND_UNWATCHED } from '#lib/storage/database/watched-rows';
import { getBulkInsertStatement, getUpdateStatement } from '#lib/storage/database/write-statements';
import type { SqlStatement } from '#platform';
import { CREATE_KEPT_TIMES } from './kept-times';
import { CREATE_WAITING } from './waiting-fields';

// The database remembers of each row which version the back end holds too, in the table `xxxExchanges`:
//   webTime      when that version changed, in milliseconds by the clock of the back end
//   rowTime      the `xxx_last_update` that the row had with it
//   changes      how often the row has changed since; a trigger counts, whoever writes
//   isIncomplete whether files that belong to it are still to be fetched
//   sent         the last version that left, until the back end is seen to hold it
//   sentChanges  how many of the changes that version has
// The table `xxxRowsBefore` holds that common version itself, for the rows that have changed since.
// Times alone would not do: two changes may fall into one second, and clocks are set anew.
// A project may call a column as one here is called: in a join, each name says its table.

const CREATE_EXCHANGES = `CREATE TABLE IF NOT EXISTS xxxExchanges (
  tableName TEXT, localId INTEGER, webTime INTEGER, rowTime INTEGER, changes INTEGER DEFAULT 0,
  isIncomplete INTEGER DEFAULT 0, sent TEXT, sentChanges INTEGER DEFAULT 0, PRIMARY KEY (tableName, localId)) WITHOUT ROWID`;

/** Marks a row as free to be overwritten; the trigger then counts to 0. */
const CLAIMED = -1;

/** In place of the time of a version that the back end does not hold any more: it has changed since in any case. */
export const UNKNOWN_VERSION = 0;

/** Where the key of a document of a table stands. */
export interface KeyColumns {
  uniqKey: string;
  /** The relations that lead to the table. */
  references: { tableName: string; field: string }[];
}

/** What a database needs before it is compared. The last statement finds the tables that are not watched. */
export const PREPARING_STATEMENTS: SqlStatement[] = [
  { sql: CREATE_EXCHANGES },
  { sql: CREATE_ROWS_BEFORE },
  { sql: CREATE_UNFINISHED },
  { sql: CREATE_WAITING },
  { sql: CREATE_KEPT_TIMES },
  { sql: FIND_UNWATCHED },
];

/** Brings the notes on the rows up to date: some rows are new, others gone or no longer changed. */
export function getTrackingStatements(table: string): SqlStatement[] {
  const name = sqlName(table);
  return [
    {
      sql: `DELETE FROM xxxExchanges
        WHERE tableName = ? AND localId NOT IN (SELECT xxx_id FROM ${name})`,
      parameters: [table],
    },
    {
      sql: `INSERT OR IGNORE INTO xxxExchanges (tableName, localId) SELECT ?, xxx_id FROM ${name}`,
      parameters: [table],
    },
    {
      sql: `DELETE FROM xxxRowsBefore WHERE tableName = ? AND NOT EXISTS (
        SELECT 1 FROM xxxExchanges
        WHERE xxxExchanges.tableName = xxxRowsBefore.tableName
          AND xxxExchanges.localId = xxxRowsBefore.localId AND (changes <> 0 OR sent IS NOT NULL))`,
      parameters: [table],
    },
  ];
}

/**
 * Links rows by the keys of their related documents, where these have got one by now: a form may have said that
 * there was none while it was stored.
 */
export function getLinkStatements(table: string): SqlStatement[] {
  const { strayColumns } = StaticConfig.databaseManager;
  const name = sqlName(table);
  return StaticConfig.getRelations(table)
    .filter(
      ({ name: field, relation }) =>
        !strayColumns.includes(`${table}.${field}`) && !lacksKey(relation?.dbName ?? ''),
    )
    .map(({ name: field, relation }) => {
      const relatedTable = relation?.dbName ?? '';
      const link = getLocalLink(sqlName(field));
      const key = `xxxRelated.${sqlName(StaticConfig.getUniqKey(relatedTable))}`;
      return {
        sql: `UPDATE ${name} SET ${field} = ${key}, ${link} = ${DEFAULT_LOCAL_KEY_VALUE}
          FROM ${sqlName(relatedTable)} AS xxxRelated
          WHERE ${name}.${field} = ${DEFAULT_API_KEY_VALUE} AND ${name}.${link} = xxxRelated.xxx_id
            AND ${key} NOT IN (${DEFAULT_API_KEY_VALUE}, 0, '')`,
      };
    });
}

/**
 * Reads complete rows, all or some, and what is known of them. Where a migration has built the table anew, changes
 * were not counted, but changed its times.
 */
export function getReadStatements(table: string, ids?: readonly number[]): SqlStatement[] {
  const isWanted = ids ? 'xxx_id IN (SELECT value FROM json_each(?))' : 'true';
  const condition = `${isWanted} AND ${isFinishedSQL(table)}`;
  const parameters = ids ? [JSON.stringify(ids)] : [];
  return [
    { sql: `SELECT * FROM ${sqlName(table)} WHERE ${condition}`, parameters },
    {
      sql: `SELECT xxxExchanges.*, xxxExchanges.rowTime IS NOT xxx_last_update AS isDatedAnew
        FROM xxxExchanges JOIN ${sqlName(table)} ON xxx_id = xxxExchanges.localId
        WHERE xxxExchanges.tableName = ? AND ${condition}`,
      parameters: [table, ...parameters],
    },
  ];
}

/** Reads the common versions of the rows that have changed since. */
export function getRowsBeforeStatement(table: string): SqlStatement {
  return { sql: 'SELECT localId, row FROM xxxRowsBefore WHERE tableName = ?', parameters: [table] };
}

/** Reads that of one row, if it has changed. */
export function getRowBeforeStatement(table: string, localId: number): SqlStatement {
  return {
    sql: 'SELECT row FROM xxxRowsBefore WHERE tableName = ? AND localId = ?',
    parameters: [table, localId],
  };
}

/** Gives rows a later time, when they have none as late. */
export function getDatingStatement(
  table: string,
  times: readonly (readonly [number, number])[],
): SqlStatement {
  return {
    sql: `UPDATE ${sqlName(table)} SET xxx_last_update = dated.value ->> 1
      FROM json_each(?) AS dated
      WHERE xxx_id = dated.value ->> 0 AND xxx_last_update < dated.value ->> 1`,
    parameters: [JSON.stringify(times)],
  };
}

/** Notes what is about to leave: the row as a text, and how many of its changes that has. */
export function getSendingStatement(
  table: string,
  { localId, text, changes }: { localId: number; text: string; changes: number },
): SqlStatement {
  return {
    sql: 'UPDATE xxxExchanges SET sent = ?, sentChanges = ? WHERE tableName = ? AND localId = ?',
    parameters: [text, changes, table, localId],
  };
}

/** The first end counts. */
const END_ATTEMPT = `sent = json_insert(sent, '$.attempts[#-1].endedAt', ?)`;

/** Notes when the last attempt to send a version failed. */
export function getFailedStatement(table: string, localId: number, endedAt: number): SqlStatement {
  return {
    sql: `UPDATE xxxExchanges SET ${END_ATTEMPT} WHERE tableName = ? AND localId = ?`,
    parameters: [endedAt, table, localId],
  };
}

/** Forgets the last attempt to send a version: the back end has refused it. */
export function getRefusedStatement(table: string, localId: number): SqlStatement {
  return {
    sql: `UPDATE xxxExchanges SET sent = json_remove(sent, '$.attempts[#-1]')
      WHERE tableName = ? AND localId = ?`,
    parameters: [table, localId],
  };
}

/** Which version both sides hold: when it changed there, and as the row says it. */
export interface CommonVersion {
  webTime: number | null;
  rowTime: number;
}

/** Notes that the back end has answered what was sent last. */
export function getReceivedStatement(
  table: string,
  localId: number,
  { webTime, rowTime, endedAt }: CommonVersion & { endedAt: number },
): SqlStatement {
  return {
    sql: `UPDATE xxxExchanges SET webTime = ?, rowTime = ?, changes = changes - sentChanges, sentChanges = 0,
        ${END_ATTEMPT}
      WHERE tableName = ? AND localId = ?`,
    parameters: [webTime, rowTime, endedAt, table, localId],
  };
}

/** Takes what was sent last for the version that both sides held before the row changed, if it has changed since. */
export function getCommonVersionStatement(table: string, localId: number): SqlStatement {
  return {
    sql: `INSERT OR REPLACE INTO xxxRowsBefore
      SELECT tableName, localId, sent ->> '$.document' FROM xxxExchanges
      WHERE tableName = ? AND localId = ? AND changes <> sentChanges`,
    parameters: [table, localId],
  };
}

/** Takes a version for the common one if none is known. */
export function getKnownVersionStatement(
  table: string,
  localId: number,
  version: DocumentRecord,
): SqlStatement {
  return {
    sql: 'INSERT OR IGNORE INTO xxxRowsBefore VALUES (?, ?, ?)',
    parameters: [table, localId, JSON.stringify(version)],
  };
}

/** Forgets what was sent last: the back end shows it, or what others have made of it. */
export function getShownStatements(
  table: string,
  localId: number,
  { webTime, rowTime }: CommonVersion,
): SqlStatement[] {
  return [
    getCommonVersionStatement(table, localId),
    {
      sql: `UPDATE xxxExchanges SET webTime = ?, rowTime = ?, changes = changes - sentChanges,
          sent = NULL, sentChanges = 0
        WHERE tableName = ? AND localId = ?`,
      parameters: [webTime, rowTime, table, localId],
    },
  ];
}

/** Likewise, when the back end lacks fields of it. The row counts as changed since a version without them. */
export function getPartlyShownStatements(
  table: string,
  localId: number,
  { webTime, rowTime }: CommonVersion,
  versionBefore: DocumentRecord,
): SqlStatement[] {
  return [
    getShownAgainStatement(table, localId),
    {
      sql: 'INSERT OR REPLACE INTO xxxRowsBefore VALUES (?, ?, ?)',
      parameters: [table, localId, JSON.stringify(versionBefore)],
    },
    {
      sql: `UPDATE xxxExchanges SET webTime = ?, rowTime = ?, changes = changes - sentChanges + 1,
          sent = NULL, sentChanges = 0
        WHERE tableName = ? AND localId = ?`,
      parameters: [webTime, rowTime, table, localId],
    },
  ];
}

/** Forgets what was sent last, and goes on from the version before. */
export function getForgottenStatement(table: string, localId: number): SqlStatement {
  return {
    sql: 'UPDATE xxxExchanges SET sent = NULL, sentChanges = 0 WHERE tableName = ? AND localId = ?',
    parameters: [table, localId],
  };
}

/** Brings back a row that was only deleted because the back end did not show it meanwhile. Its user has something to send. */
function getShownAgainStatement(table: string, localId: number): SqlStatement {
  return {
    sql: `UPDATE ${sqlName(table)} SET xxx_deleted = 0 WHERE xxx_id = ?1 AND xxx_deleted = 1
      AND 0 = (SELECT changes FROM xxxExchanges WHERE tableName = ?2 AND localId = ?1)`,
    parameters: [localId, table],
  };
}

/** Likewise, when the back end had got what was sent: the row counts as changed again. */
export function getOvertakenStatements(table: string, localId: number): SqlStatement[] {
  return [
    getShownAgainStatement(table, localId),
    {
      sql: `UPDATE xxxExchanges SET webTime = ${UNKNOWN_VERSION}, changes = changes + 1, sent = NULL
        WHERE tableName = ? AND localId = ?`,
      parameters: [table, localId],
    },
  ];
}

/**
 * Gives a new document the key that the back end knows it by, and to each row that links to it. Such a
 * row counts as changed, since the back end may have it without the link.
 */
export function getKeyStatements(
  table: string,
  localId: number,
  key: unknown,
  { uniqKey, references }: KeyColumns,
): SqlStatement[] {
  return [
    {
      sql: `UPDATE ${sqlName(table)} SET ${sqlName(uniqKey)} = ? WHERE xxx_id = ?`,
      parameters: [key, localId],
    },
    {
      sql: 'UPDATE xxxExchanges SET changes = changes - 1 WHERE tableName = ? AND localId = ?',
      parameters: [table, localId],
    },
    ...references.map(({ tableName, field }) => {
      const link = getLocalLink(sqlName(field));
      return {
        sql: `UPDATE ${sqlName(tableName)} SET ${field} = ?, ${link} = ? WHERE ${link} = ?`,
        parameters: [key, DEFAULT_LOCAL_KEY_VALUE, localId],
      };
    }),
  ];
}

/** Stores documents of the back end that the device did not have. The keys name those that lack files. */
export function getCreationStatements(
  table: string,
  documents: DocumentRecord[],
  clockDelta: number,
  incompleteKeys: unknown[] = [],
): SqlStatement[] {
  const name = sqlName(table);
  const uniqKey = sqlName(StaticConfig.getUniqKey(table));
  return [
    getBulkInsertStatement(table, documents),
    {
      // Rows that the user made meanwhile have no key.
      sql: `INSERT OR IGNORE INTO xxxExchanges (tableName, localId, webTime, rowTime)
        SELECT ?1, xxx_id, NULLIF(xxx_last_update, 0) * IIF(xxx_last_update > 1e12, 1, 1000) - ?2,
          xxx_last_update FROM ${name}
        WHERE ${uniqKey} <> ${DEFAULT_API_KEY_VALUE}
          AND xxx_id > IFNULL((SELECT MAX(localId) FROM xxxExchanges WHERE tableName = ?1), 0)`,
      parameters: [table, clockDelta * 1000],
    },
    {
      sql: `UPDATE xxxExchanges SET isIncomplete = 1 WHERE tableName = ? AND localId IN (
        SELECT xxx_id FROM ${name} WHERE ${uniqKey} IN (SELECT value FROM json_each(?)))`,
      parameters: [table, JSON.stringify(incompleteKeys)],
    },
  ];
}

/** How a row is brought up to date. */
export interface Replacement {
  webTime: number | null;
  /** With how many changes the row was read. */
  changes: number;
  isIncomplete?: boolean;
  /** What the back end holds, if the row keeps something that it lacks. */
  versionThere?: DocumentRecord;
}

/**
 * Rewrites a row from the back end, unless it has changed since it was read. It then counts as unchanged, or as
 * changed once when the back end lacks something of it.
 */
export function getReplacementStatements(
  table: string,
  document: DocumentRecord,
  { webTime, changes, isIncomplete = false, versionThere }: Replacement,
): SqlStatement[] {
  const id = document.xxx_id;
  const { sql, parameters } = getUpdateStatement(table, document);
  const statements = [
    {
      sql: `UPDATE xxxExchanges SET webTime = ?, rowTime = ?, isIncomplete = ?, changes = ${CLAIMED},
          sent = NULL, sentChanges = 0
        WHERE tableName = ? AND localId = ? AND changes = ?`,
      parameters: [webTime, document.xxx_last_update, isIncomplete, table, id, changes],
    },
    {
      sql: `${sql} AND ${CLAIMED} = (SELECT changes FROM xxxExchanges WHERE tableName = ? AND localId = ?)`,
      parameters: [...parameters, table, id],
    },
  ];
  const isReplaced = 'tableName = ? AND localId = ? AND changes = 0';
  return versionThere
    ? [
        ...statements,
        {
          sql: `INSERT OR REPLACE INTO xxxRowsBefore
            SELECT tableName, localId, ? FROM xxxExchanges WHERE ${isReplaced}`,
          parameters: [JSON.stringify(versionThere), table, id],
        },
        {
          sql: `UPDATE xxxExchanges SET changes = 1 WHERE ${isReplaced}`,
          parameters: [table, id],
        },
      ]
    : statements;
}

/**
 * Deletes a row that the back end shows no more, unless it has changed since it was read. What has left stays noted: when
 * the row is shown again, others may have put their version in its place.
 */
export function getDeletionStatements(
  table: string,
  localId: number,
  changes: number,
): SqlStatement[] {
  return [
    {
      sql: `UPDATE xxxExchanges SET changes = ${CLAIMED} WHERE tableName = ? AND localId = ? AND changes = ?`,
      parameters: [table, localId, changes],
    },
    {
      sql: `UPDATE ${sqlName(table)} SET xxx_deleted = 1 WHERE xxx_id = ?1
        AND ${CLAIMED} = (SELECT changes FROM xxxExchanges WHERE tableName = ?2 AND localId = ?1)`,
      parameters: [localId, table],
    },
  ];
}

/** A table that mirrors that of the back end has one exchange for all of its rows. */
const WHOLE_TABLE = 0;

/** Reads when a row of a mirrored table has changed: here, and by the clock of the back end if that is known. */
export function getMirrorStatements(table: string): SqlStatement[] {
  return [
    { sql: CREATE_EXCHANGES },
    {
      sql: `SELECT xxx_last_update AS rowTime, (
          SELECT webTime FROM xxxExchanges
          WHERE tableName = ? AND localId = ${WHOLE_TABLE} AND rowTime = xxx_last_update
        ) AS webTime FROM ${sqlName(table)} WHERE xxx_deleted = 0 LIMIT 1`,
      parameters: [table],
    },
  ];
}

export function getMirroredStatement(
  table: string,
  { webTime, rowTime }: { webTime: number; rowTime: number },
): SqlStatement {
  return {
    sql: `INSERT OR REPLACE INTO xxxExchanges (tableName, localId, webTime, rowTime)
      VALUES (?, ${WHOLE_TABLE}, ?, ?)`,
    parameters: [table, webTime, rowTime],
  };
}
