import { inject, Injectable } from '@angular/core';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Table, TableField } from '#lib/documents/config-document';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { parseJson } from '#lib/shared/utils/parse-json';
import {
  getLocalLink,
  isRelation,
  isStructured,
  sqlName,
} from '#lib/storage/database/table-columns';
import { getWatchingStatements } from '#lib/storage/database/watched-rows';
import { getMediaFields } from '#lib/synchronisation/plan/media-files';
import { isMissing } from '#lib/synchronisation/plan/organize-table';
import type { LocalTable, RowExchange } from '#lib/synchronisation/plan/organize-table';
import type { ElementToUpdateOnWeb } from '#lib/synchronisation/plan/sync-plan';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlDatabase, SqlRow, SqlStatement } from '#platform';
import { isSameField } from './document-values';
import {
  getCommonVersionStatement,
  getDatingStatement,
  getFailedStatement,
  getForgottenStatement,
  getKeyStatements,
  getKnownVersionStatement,
  getLinkStatements,
  getOvertakenStatements,
  getPartlyShownStatements,
  getReadStatements,
  getReceivedStatement,
  getRefusedStatement,
  getRowsBeforeStatement,
  getSendingStatement,
  getShownStatements,
  getTrackingStatements,
  PREPARING_STATEMENTS,
  UNKNOWN_VERSION,
} from './exchange-statements';
import type { CommonVersion, KeyColumns } from './exchange-statements';
import { getKeptTimesStatements } from './kept-times';
import {
  areTimesKept,
  findArrivals,
  isAnswered,
  isReplaceable,
  readSentVersion,
} from './sent-version';
import { getNamingStatements, readFileNames } from './thumbnail-statements';
import type { PendingVersion, SentVersion, WebVersion } from './sent-version';
import type { UnsentFields } from './unsent-fields';
import {
  getBaseStatement,
  getForgetWaitingStatement,
  getReadWaitingStatement,
  getWaitingStatements,
} from './waiting-fields';

/** A table as the database holds it. */
export interface StoredRows {
  table: Table;
  /** The fields that the back end had no column for. */
  waiting: SqlRow[];
  documents: SqlRow[];
  exchanges: SqlRow[];
  /** What both sides held of the rows that have changed since. */
  rowsBefore: SqlRow[];
}

/** A table as the back end can be compared with it, with the versions that left earlier and may have arrived. */
export interface LocalRows extends LocalTable {
  pending: PendingVersion[];
  waiting: SqlRow[];
}

/** A row that is about to leave. */
export interface LeavingRow {
  row: StoredDocument;
  /** How many of its changes leave. */
  changes: number;
  /** How a new document left before, when nobody knows whether it has arrived. */
  lost?: SentVersion;
  /** Whether it has changed since then. */
  isChanged: boolean;
}

type VersionTimes = Pick<SentVersion, 'time' | 'rowTime'>;

/** Remembers in the local database what the back end holds, and what is on its way there. */
@Injectable({ providedIn: 'root' })
export class ExchangeService {
  private readonly timeStampService = inject(TimeStampService);
  /** What could not be stored when it came, by database. */
  private readonly unstored = new Map<string, SqlStatement[][]>();

  /** Reads the rows of a table, all or some, deleted ones included. */
  async read({ database }: SyncRun, table: Table, ids?: readonly number[]): Promise<StoredRows> {
    await this.storeUnstored(database);
    const unwatched = (await database.transaction(PREPARING_STATEMENTS)).at(-1)?.rows ?? [];
    const reads = [
      ...getReadStatements(table.name, ids),
      getRowsBeforeStatement(table.name),
      getReadWaitingStatement(table.name),
    ];
    const results = await database.transaction([
      ...getWatchingStatements(table.name, unwatched),
      ...getTrackingStatements(table.name),
      ...getLinkStatements(table.name),
      ...reads,
    ]);
    const [documents, exchanges, rowsBefore, waiting] = results
      .slice(-reads.length)
      .map(({ rows }) => rows);
    return { table, documents, exchanges, rowsBefore, waiting };
  }

  /** Dates the rows by the clock of the device, which is only known once the back end has answered. */
  toLocalRows({ table, documents, exchanges, rowsBefore, waiting }: StoredRows): LocalRows {
    const rows = new Map(documents.map((document) => [document.xxx_id, document]));
    const versionsBefore = new Map(
      rowsBefore.map(({ localId, row }) => [localId, parseJson(String(row)) as DocumentRecord]),
    );
    const uniqKey = StaticConfig.getUniqKey(table.name);
    const pending = exchanges
      .filter(({ sent }) => sent)
      .map(({ localId, webTime, sent, changes, sentChanges, isDatedAnew }) => {
        const row = rows.get(localId);
        const key = row?.[uniqKey];
        return {
          localId: Number(localId),
          key: isMissing(key) ? undefined : key,
          webTime: webTime as number | null,
          sent: readSentVersion(sent),
          before: versionsBefore.get(localId),
          // One that the back end did not show once is replaced by what it shows now.
          isNewest: changes === sentChanges && !isDatedAnew && row?.xxx_deleted !== 1,
        };
      });
    const answered = new Map(
      pending.filter(isAnswered).map(({ localId, sent }) => [localId, sent.document]),
    );
    return {
      table,
      waiting,
      documents: documents as StoredDocument[],
      exchanges: new Map(
        exchanges.map((row) => {
          const localId = Number(row.localId);
          const before = versionsBefore.get(row.localId);
          return [localId, this.toExchange(row, before, answered.get(localId))];
        }),
      ),
      pending,
    };
  }

  /**
   * Finds out which versions have arrived. Answers whether the rows must be read again. In place of one that has just
   * left, others may still put theirs: as after an answer, it stays noted for the next run.
   */
  async recognize(
    run: SyncRun,
    { table, pending, documents }: LocalRows,
    webDocuments: readonly DocumentRecord[],
    hasJustLeft = false,
  ): Promise<boolean> {
    if (pending.length === 0) {
      return false;
    }
    const uniqKey = StaticConfig.getUniqKey(table.name);
    // A new document may be any that the back end shows.
    const isAnyNew = pending.some(({ key }) => !key);
    const pendingKeys = new Set(pending.map(({ key }) => key));
    const candidates = webDocuments.filter(
      (document) => isAnyNew || pendingKeys.has(document[uniqKey]),
    );
    const webVersions = new Map(
      candidates.map((document): [unknown, WebVersion] => {
        const time = Number(document.xxx_last_update);
        const milliseconds = time ? this.timeStampService.toBackEndMilliseconds(time) : null;
        return [document[uniqKey], { document, time: milliseconds }];
      }),
    );
    const results = await run.database.transaction([
      ...getKeptTimesStatements(table.name, areTimesKept(pending, webVersions)),
      { sql: `SELECT ${sqlName(uniqKey)} AS key FROM ${sqlName(table.name)} WHERE ${isAnyNew}` },
    ]);
    const [keptTimes, keys] = results.slice(-2).map(({ rows }) => rows);
    const knownKeys = new Set(keys.map(({ key }) => key));
    const manners = {
      unnamed: run.unnamedFields.get(table.name) ?? [],
      keepsTimes: keptTimes.length > 0,
    };
    const fields = table.fields.filter(({ name }) => name !== uniqKey);
    const sentVersions = new Map(pending.map((version) => [version.localId, version]));
    const rows = new Map(documents.map((row) => [row.xxx_id, row]));
    const columns = await this.findKeyColumns(run, table.name);
    const names = await readFileNames(
      run.database,
      table.name,
      pending.flatMap(({ key }) => key ?? []),
    );
    const arrivals = findArrivals(pending, webVersions, knownKeys, fields, names, manners);
    const statements = arrivals.flatMap((arrival) => {
      const { localId, outcome } = arrival;
      const version = sentVersions.get(localId) as PendingVersion;
      const { key, sent } = version;
      const { rowTime } = sent;
      const isKept = hasJustLeft && !!key;
      switch (outcome) {
        case 'lost':
          return [
            getForgottenStatement(table.name, localId),
            getBaseStatement(
              table.name,
              localId,
              findSettledValues(version, arrival, fields, webVersions),
            ),
          ];
        case 'overtaken':
          return [
            ...getOvertakenStatements(table.name, localId),
            getBaseStatement(
              table.name,
              localId,
              findSettledValues(version, arrival, fields, webVersions),
            ),
          ];
        case 'replaced':
          return isKept
            ? []
            : [
                ...this.settle(table.name, version, { webTime: UNKNOWN_VERSION, rowTime }, arrival),
                getBaseStatement(
                  table.name,
                  localId,
                  findAdaptedValues(version, rows.get(localId) ?? {}, fields, webVersions),
                ),
              ];
        case 'arrived': {
          const there = webVersions.get(arrival.key)?.document ?? {};
          const pair = { key: arrival.key, here: sent.document, there };
          const isUnsent = arrival.unsent.length > 0;
          if (isKept && isUnsent) {
            return [];
          }
          const mayBeReplaced =
            !!key &&
            !isUnsent &&
            arrival.webTime === sent.time &&
            isReplaceable(version, this.getBackEndTime());
          return [
            ...(key ? [] : getKeyStatements(table.name, localId, arrival.key, columns)),
            ...(isKept || mayBeReplaced
              ? [
                  ...(isAnswered(version)
                    ? []
                    : [this.getReceivedStatement(table.name, localId, sent)]),
                  // Pictures that are fetched meanwhile end what stays noted.
                  ...getWaitingStatements(table.name, localId, arrival.waiting),
                ]
              : this.settle(table.name, version, { webTime: arrival.webTime, rowTime }, arrival)),
            ...getNamingStatements(table.name, [pair], names),
          ];
        }
      }
    });
    await run.database.transaction(statements);
    return statements.length > 0;
  }

  /** Gives documents that have none so late a later time, and answers their rows as they are now. */
  async dateAndRead(
    { database }: SyncRun,
    table: string,
    documents: readonly StoredDocument[],
  ): Promise<LeavingRow[]> {
    // What an expression has made may have no time yet.
    const now = this.timeStampService.getDeviceTimeStamp();
    const times = documents.map(
      ({ xxx_id, xxx_last_update }) => [xxx_id, xxx_last_update || now] as const,
    );
    const ids = documents.map(({ xxx_id }) => xxx_id);
    const [, { rows }, { rows: exchanges }] = await database.transaction([
      getDatingStatement(table, times),
      ...getReadStatements(table, ids),
    ]);
    const exchangesById = new Map(exchanges.map((exchange) => [exchange.localId, exchange]));
    const uniqKey = StaticConfig.getUniqKey(table);
    return rows.map((row) => {
      const { changes, sent, sentChanges } = exchangesById.get(row.xxx_id) ?? {};
      const isLost = sent && isMissing(row[uniqKey]);
      return {
        row: row as SqlRow as StoredDocument,
        changes: Number(isLost ? sentChanges : changes),
        lost: isLost ? readSentVersion(sent) : undefined,
        isChanged: changes !== sentChanges,
      };
    });
  }

  /** What has left before, dated alike though the clocks may have been compared anew since. */
  repeat({ document, time }: SentVersion): DocumentRecord {
    return { ...document, xxx_last_update: this.timeStampService.fromBackEndMilliseconds(time) };
  }

  /**
   * Keeps the versions by which to tell what has changed of documents that the back end doesn't show. The next one that
   * leaves takes the place of what was answered, and may not arrive.
   */
  async keepVersionsBefore(
    { database }: SyncRun,
    table: string,
    elements: readonly ElementToUpdateOnWeb[],
  ): Promise<void> {
    await database.transaction(
      elements.flatMap(({ elementFromDb, versionBefore }) =>
        versionBefore ? getKnownVersionStatement(table, elementFromDb.xxx_id, versionBefore) : [],
      ),
    );
  }

  /** Notes what leaves, so that a document is known again whose key never comes. */
  async noteLeaving(
    { database, unnamedFields }: SyncRun,
    table: string,
    leaving: readonly (LeavingRow & { copy: DocumentRecord })[],
  ): Promise<void> {
    const sentAt = this.getBackEndTime();
    const statements = leaving.map(({ row, changes, copy, lost }) => {
      const version: SentVersion = {
        ...this.getTimes(row),
        document: copy,
        unnamed: unnamedFields.get(table)?.filter((name) => copy[name] != null),
        ...lost,
        attempts: [...(lost?.attempts ?? []), { sentAt }],
      };
      const text = JSON.stringify(version);
      return getSendingStatement(table, { localId: row.xxx_id, text, changes });
    });
    await database.transaction(statements);
  }

  /** Notes that nobody knows whether a document has arrived, or that the back end has refused it. */
  async noteFailed(
    { database }: SyncRun,
    table: string,
    { xxx_id }: StoredDocument,
    isRefused: boolean,
  ): Promise<void> {
    await database.transaction([
      isRefused
        ? getRefusedStatement(table, xxx_id)
        : getFailedStatement(table, xxx_id, this.getBackEndTime()),
    ]);
  }

  /** Notes that the back end has changed documents. */
  noteReceived({ database }: SyncRun, table: string, rows: StoredDocument[]): Promise<void> {
    return this.store(
      database,
      rows.map((row) => this.getReceivedStatement(table, row.xxx_id, this.getTimes(row))),
    );
  }

  /** Stores the key of a new document, here and in all rows that link to it. One that left before keeps its times. */
  storeKey(
    { database }: SyncRun,
    table: string,
    { row, lost }: Pick<LeavingRow, 'row' | 'lost'>,
    key: unknown,
    columns: KeyColumns,
  ): Promise<void> {
    return this.store(database, [
      ...getKeyStatements(table, row.xxx_id, key, columns),
      getCommonVersionStatement(table, row.xxx_id),
      this.getReceivedStatement(table, row.xxx_id, lost ?? this.getTimes(row)),
    ]);
  }

  /** The columns that hold keys of a table. The configuration may name some that the database lacks. */
  async findKeyColumns({ database }: SyncRun, table: string): Promise<KeyColumns> {
    const uniqKey = StaticConfig.getUniqKey(table);
    const relations = Object.values(StaticConfig.databaseManager.tables).flatMap(
      ({ name: tableName, fields }) =>
        fields
          .filter(({ type, relation }) => type === 'RELATION' && relation?.dbName === table)
          .map(({ name: field }) => ({ tableName, field })),
    );
    const rows = await database.select(`SELECT tables.name || '.' || columns.name AS name
      FROM sqlite_master AS tables, pragma_table_info(tables.name) AS columns
      WHERE tables.type = 'table'`);
    const columns = new Set(rows.map(({ name }) => name));
    const references = relations.filter(({ tableName, field }) =>
      columns.has(`${tableName}.${getLocalLink(field)}`),
    );
    return { uniqKey, references };
  }

  /** The back end shows what was sent last, or what others have made of it. Some fields may still lack. */
  private settle(
    table: string,
    { localId, sent }: PendingVersion,
    common: CommonVersion,
    { unsent, waiting }: UnsentFields,
  ): SqlStatement[] {
    if (unsent.length === 0) {
      return [
        ...getShownStatements(table, localId, common),
        ...getWaitingStatements(table, localId, waiting),
      ];
    }
    const empty = Object.fromEntries(unsent.map((name) => [name, null]));
    return [
      ...getPartlyShownStatements(table, localId, common, { ...sent.document, ...empty }),
      getForgetWaitingStatement(table, localId),
    ];
  }

  /** What can't be stored now is stored by the next run. */
  private async store(database: SqlDatabase, statements: SqlStatement[]): Promise<void> {
    try {
      await database.transaction(statements);
    } catch (error) {
      const unstored = this.unstored.get(database.name) ?? [];
      this.unstored.set(database.name, [...unstored, statements]);
      throw error;
    }
  }

  private async storeUnstored(database: SqlDatabase): Promise<void> {
    const unstored = this.unstored.get(database.name) ?? [];
    while (unstored.length > 0) {
      await database.transaction(unstored[0]);
      unstored.shift();
    }
  }

  private getReceivedStatement(
    table: string,
    localId: number,
    { time: webTime, rowTime }: VersionTimes,
  ): SqlStatement {
    const endedAt = this.getBackEndTime();
    return getReceivedStatement(table, localId, { webTime, rowTime, endedAt });
  }

  /** The time by the clock of the back end, in milliseconds. */
  private getBackEndTime(): number {
    return this.timeStampService.toBackEndMilliseconds(Date.now() / 1000);
  }

  private getTimes({ xxx_last_update: rowTime }: StoredDocument): VersionTimes {
    return { time: this.timeStampService.toBackEndMilliseconds(rowTime), rowTime };
  }

  private toExchange(row: SqlRow, before?: DocumentRecord, answered?: DocumentRecord): RowExchange {
    const { webTime, changes, isDatedAnew, isIncomplete } = row;
    return {
      time:
        webTime === null ? null : this.timeStampService.fromBackEndMilliseconds(Number(webTime)),
      isChanged: changes !== 0 || (webTime !== null && isDatedAnew === 1),
      isIncomplete: isIncomplete === 1,
      changes: Number(changes),
      // A form may have saved the row since it was judged what has arrived.
      before: changes === 0 ? undefined : (answered ?? before),
      answered,
    };
  }
}

/** What both sides hold of a version that didn't arrive as a whole: fields that are there, and others that never were. */
function findSettledValues(
  { key, sent: { document } }: PendingVersion,
  { unsent }: UnsentFields,
  fields: readonly TableField[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
): DocumentRecord {
  const web = webVersions.get(key)?.document ?? {};
  const mediaFields = getMediaFields(fields);
  const there = fields.filter(
    (field) =>
      field.name in web && !mediaFields.includes(field) && isSameField(field, document, web),
  );
  return Object.fromEntries([
    ...there.map(({ name }) => [name, document[name] ?? null]),
    ...unsent.map((name) => [name, null]),
  ]);
}

/**
 * What the back end has made of fields that left and have changed here since, such as a number with fewer digits. Nobody has
 * changed these there.
 */
function findAdaptedValues(
  { key, sent: { document, time } }: PendingVersion,
  row: DocumentRecord,
  fields: readonly TableField[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
): DocumentRecord {
  const web = webVersions.get(key);
  const adapted = fields.filter(
    (field) =>
      web?.time === time &&
      field.name in web.document &&
      !isStructured(field) &&
      !isRelation(field) &&
      !isSameField(field, document, row),
  );
  return Object.fromEntries(adapted.map(({ name }) => [name, web?.document[name]]));
}
