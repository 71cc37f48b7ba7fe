import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getFields, sqlName } from '#lib/storage/database/table-columns';
import { findNewNames } from '#lib/synchronisation/plan/file-names';
import type { FileNames } from '#lib/synchronisation/plan/file-names';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import { TAKEN_HERE } from '#lib/synchronisation/plan/remaining-pictures';
import type { FetchedThumbnail } from '#lib/synchronisation/plan/sync-plan';
import type { SqlDatabase, SqlStatement } from '#platform';

// The database remembers of each picture and video what the back end calls it, by the file of the thumbnail, and
// which ones were taken here. So a device knows which of its files others still name, and without pictures
// which its user has removed.

const CREATE_THUMBNAILS = `CREATE TABLE IF NOT EXISTS xxxThumbnails (
  tableName TEXT, key, field TEXT, fileName TEXT, picture TEXT,
  PRIMARY KEY (tableName, key, field, fileName)) WITHOUT ROWID`;

/** Notes thumbnails once their documents are stored. A document that was left as it was keeps its notes. */
export function getThumbnailStatements(
  table: string,
  documents: readonly { key: unknown; thumbnails: readonly FetchedThumbnail[] }[],
): SqlStatement[] {
  const mediaFields = getMediaFields(getFields(table));
  if (mediaFields.length === 0 || documents.length === 0) {
    return [];
  }
  const name = sqlName(table);
  const uniqKey = `${name}.${sqlName(StaticConfig.getUniqKey(table))}`;
  const media = mediaFields.map((field) => `IFNULL(${name}.${sqlName(field.name)}, '')`);
  const thumbnails = documents.flatMap(({ key, thumbnails }) =>
    thumbnails.map(({ field, fileName, picture }) => [key, field, fileName, picture]),
  );
  return [
    { sql: CREATE_THUMBNAILS },
    {
      sql: `DELETE FROM xxxThumbnails
        WHERE tableName = ?1 AND key IN (SELECT value FROM json_each(?2)) AND key IN (
          SELECT ${uniqKey} FROM ${name}
          JOIN xxxExchanges ON xxxExchanges.tableName = ?1 AND xxxExchanges.localId = xxx_id
          WHERE xxxExchanges.changes = 0)`,
      parameters: [table, JSON.stringify(documents.map(({ key }) => key))],
    },
    {
      sql: `WITH xxxFetched AS MATERIALIZED (
          SELECT value ->> 0 AS key, value ->> 1 AS field, value ->> 2 AS fileName, value ->> 3 AS picture
          FROM json_each(?2))
        INSERT OR REPLACE INTO xxxThumbnails
        SELECT ?1, xxxFetched.* FROM xxxFetched JOIN ${name} ON ${uniqKey} = xxxFetched.key
        WHERE instr(${media.join(' || ')}, xxxFetched.fileName) > 0`,
      parameters: [table, JSON.stringify(thumbnails)],
    },
  ];
}

/** Reads the notes of documents. */
export function getNotedThumbnailStatements(
  table: string,
  keys: readonly unknown[],
): SqlStatement[] {
  return [
    { sql: CREATE_THUMBNAILS },
    {
      sql: `SELECT field, fileName, picture FROM xxxThumbnails
        WHERE tableName = ? AND key IN (SELECT value FROM json_each(?))`,
      parameters: [table, JSON.stringify(keys)],
    },
  ];
}

/** Reads what the back end calls the files that the documents with these keys hold here. */
export async function readFileNames(
  database: SqlDatabase,
  table: string,
  keys: readonly unknown[],
): Promise<FileNames> {
  if (keys.length === 0 || getMediaFields(getFields(table)).length === 0) {
    return new Map();
  }
  const [, { rows }] = await database.transaction(getNotedThumbnailStatements(table, keys));
  return new Map(rows.map(({ fileName, picture }) => [String(fileName), String(picture)]));
}

/** A document as both sides hold it. */
export interface SameVersion {
  key: unknown;
  here: DocumentRecord;
  there: DocumentRecord;
}

/** Notes what the back end calls the files of this device that have no name yet. */
export function getNamingStatements(
  table: string,
  versions: readonly SameVersion[],
  names: FileNames,
): SqlStatement[] {
  const newNames = versions.flatMap(({ key, here, there }) =>
    getMediaFields(getFields(table)).flatMap(({ name: field }) => {
      const [entries, webEntries] = [here, there].map((each) =>
        readMediaEntries<never>(each[field]),
      );
      return findNewNames(entries, webEntries, names).map(({ fileName, picture }) => [
        key,
        field,
        fileName,
        picture,
      ]);
    }),
  );
  return newNames.length === 0
    ? []
    : [
        { sql: CREATE_THUMBNAILS },
        {
          sql: `INSERT OR REPLACE INTO xxxThumbnails
            SELECT ?, value ->> 0, value ->> 1, value ->> 2, value ->> 3 FROM json_each(?)`,
          parameters: [table, JSON.stringify(newNames)],
        },
      ];
}

/**
 * Notes which pictures of a field the back end has just got from here for the first time, and forgets earlier such
 * notes. One that was sent before keeps its name, without which it would be taken for another one when somebody has
 * changed the document meanwhile. The names of removed pictures stay: somebody else may be about to send them back.
 */
export function getSentPictureStatements(
  table: string,
  key: unknown,
  field: string,
  { taken, all }: { taken: string[]; all?: string[] },
): SqlStatement[] {
  const statements: SqlStatement[] = [
    {
      sql: `INSERT OR IGNORE INTO xxxThumbnails SELECT ?, ?, ?, value, '${TAKEN_HERE}' FROM json_each(?)`,
      parameters: [table, key, field, JSON.stringify(taken)],
    },
  ];
  if (all) {
    statements.push({
      sql: `DELETE FROM xxxThumbnails WHERE tableName = ? AND key = ? AND field = ?
        AND picture = '${TAKEN_HERE}' AND fileName NOT IN (SELECT value FROM json_each(?))`,
      parameters: [table, key, field, JSON.stringify(all)],
    });
  }
  return statements;
}
