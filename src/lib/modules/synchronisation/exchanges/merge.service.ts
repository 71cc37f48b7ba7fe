import { inject, Injectable } from '@angular/core';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getFieldColumns, getLocalLink } from '#lib/storage/database/table-columns';
import {
  compareDocuments,
  isChangedThere,
  isDeleted,
} from '#lib/synchronisation/plan/compare-documents';
import { findWebPath, getOwnFile } from '#lib/synchronisation/plan/file-names';
import { takeOwn } from '#lib/synchronisation/plan/merge-pictures';
import type { NamePicture } from '#lib/synchronisation/plan/merge-pictures';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import { mergeVersions } from '#lib/synchronisation/plan/merge-versions';
import type { RowExchange } from '#lib/synchronisation/plan/organize-table';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlStatement } from '#platform';
import { LogWriter } from '#variant/shared/log/log-writer';
import { getReplacementStatements } from './exchange-statements';
import type { LocalRows } from './exchange.service';
import { findForeignColumns, isChangedSince } from './foreign-columns';
import { readFileNames } from './thumbnail-statements';

/** A document that has changed here since both sides held the same, and maybe there. */
interface ChangedPair {
  here: StoredDocument;
  there: DocumentRecord;
  before: DocumentRecord;
  exchange: RowExchange;
}

/**
 * Brings rows up to date that both sides have changed. The plan then finds a change of this side only. A row that was saved
 * as it was counts as unchanged: it would only take the place of what others are about to store.
 */
@Injectable({ providedIn: 'root' })
export class MergeService {
  private readonly timeStampService = inject(TimeStampService);

  /** Answers whether there were any: then the rows must be read again. */
  async merge(
    run: SyncRun,
    rows: LocalRows,
    webDocuments: readonly DocumentRecord[],
  ): Promise<boolean> {
    const pairs = findChangedPairs(rows, webDocuments);
    const { name: table } = rows.table;
    const keys = pairs.map(({ here }) => here[StaticConfig.getUniqKey(table)]);
    const names = await readFileNames(run.database, table, keys);
    const getName: NamePicture = (entry) => findWebPath(entry, names) || (getOwnFile(entry) ?? '');
    const statements = pairs.flatMap((pair) => this.mergePair(run, rows, pair, getName));
    if (statements.length > 0) {
      await run.database.transaction(statements);
    }
    return statements.length > 0;
  }

  private mergePair(
    { startedAt, unnamedFields }: SyncRun,
    { table }: LocalRows,
    { here: row, there, before, exchange }: ChangedPair,
    getName: NamePicture,
  ): SqlStatement[] {
    const here = row.xxx_deleted === 1 ? undoDeletion(table.fields, row, before, getName) : row;
    const isHereLater = compareDocuments({ ...here }, there, exchange) === 'localMoreRecent';
    const versions = { before, here, there, isHereLater };
    const merged = mergeVersions(table.fields, versions, getName);
    const { document, isIncomplete, replaced } = merged;
    const foreign = findForeignColumns(table.name, row, unnamedFields.get(table.name));
    const unchanged = foreign.filter((name) => !isChangedSince(before, row, name));
    const isAhead =
      merged.isAhead ||
      foreign.some((name) => !unchanged.includes(name) && isChangedSince(there, row, name));
    // A new column is fetched although nobody has changed the document.
    const mediaFields = getMediaFields(table.fields);
    const isAnyFetched = table.fields
      .filter((field) => !mediaFields.includes(field))
      .map(({ name }) => name)
      .some(
        (name) =>
          document[name] !== here[name] &&
          // A row that came while an older version of the project was back has nothing there.
          (exchange.isIncomplete || (here[name] ?? null) === null),
      );
    if (isAhead && row.xxx_deleted !== 1 && !isAnyFetched && !isChangedThere(there, exchange)) {
      return [];
    }
    if (replaced) {
      // Documents are nobody's business elsewhere.
      const values = JSON.stringify(replaced);
      LogWriter.writeLocalLog('Synchro', `Replaced in ${table.name} ${row.xxx_id}: ${values}`);
    }
    const time = Number(there.xxx_last_update);
    // Its time tells the others whether it can know what they have sent.
    const mergedAt = Math.max(here.xxx_last_update, Math.round(startedAt / 1000));
    const xxx_last_update = isAhead ? mergedAt : time;
    return getReplacementStatements(
      table.name,
      { ...document, xxx_last_update },
      {
        webTime: this.timeStampService.toBackEndMilliseconds(time),
        changes: exchange.changes,
        isIncomplete: isIncomplete || exchange.isIncomplete,
        versionThere: isAhead ? getVersionThere(row, there, unchanged) : undefined,
      },
    );
  }
}

/**
 * What the back end has in the columns of a row. Some it calls by former names, too: the row may get such a column later, and
 * has emptied nothing then.
 */
function getVersionThere(
  row: StoredDocument,
  there: DocumentRecord,
  unchanged: readonly string[],
): DocumentRecord {
  const values = Object.keys(row).map((name) => [
    name,
    unchanged.includes(name) ? row[name] : there[name],
  ]);
  return Object.fromEntries(values) as DocumentRecord;
}

/** One that is deleted there, or that is to be fetched anew, has nothing to merge. */
function findChangedPairs(
  { table: { name: table }, documents, exchanges }: LocalRows,
  webDocuments: readonly DocumentRecord[],
): ChangedPair[] {
  const uniqKey = StaticConfig.getUniqKey(table);
  const changed = documents.filter(
    ({ xxx_id, xxx_last_update }) => exchanges.get(xxx_id)?.before && xxx_last_update !== 1,
  );
  if (changed.length === 0) {
    return [];
  }
  const webVersions = new Map(webDocuments.map((document) => [document[uniqKey], document]));
  return changed.flatMap((here) => {
    const there = webVersions.get(here[uniqKey]);
    const exchange = exchanges.get(here.xxx_id) as RowExchange;
    const before = exchange.before as DocumentRecord;
    return there && !isDeleted(there) ? [{ here, there, before, exchange }] : [];
  });
}

/** A deletion doesn't count, nor what was changed before it. Only links stay whose keys came since. */
function undoDeletion(
  fields: readonly TableField[],
  deleted: StoredDocument,
  before: DocumentRecord,
  getName: NamePicture,
): StoredDocument {
  const columns = fields
    .filter(({ name }) => !(Number(before[getLocalLink(name)]) > 0))
    .flatMap(getFieldColumns)
    .filter((column) => column in before);
  const restored = Object.fromEntries(columns.map((column) => [column, before[column]]));
  for (const { name } of getMediaFields(fields).filter((field) => field.name in before)) {
    // The version before may say what the back end calls a picture that is here.
    const [entries, here] = [before, deleted].map((each) => readMediaEntries<never>(each[name]));
    restored[name] = takeOwn(entries, here, getName);
  }
  return { ...deleted, ...restored, xxx_deleted: 0 };
}
