import { inject, Injectable } from '@angular/core';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Table } from '#lib/documents/config-document';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { parseJson } from '#lib/shared/utils/parse-json';
import { getLocalLink } from '#lib/storage/database/table-columns';
import { getWatchingStatements } from '#lib/storage/database/watched-rows';
import { isMissing } from '#lib/synchronisation/plan/organize-table';
import type { LocalTable, RowExchange } from '#lib/synchronisation/plan/organize-table';
import type { ElementToUpdateOnWeb } from '#lib/synchronisation/plan/sync-plan';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlDatabase, SqlRow, SqlStatement } from '#platform';
import {
  getCommonVersionStatement,
  getDatingStatement,
  getFailedStatement,
  getKeyStatements,
  getKnownVersionStatement,
  getLinkStatements,
  getReadStatements,
  getReceivedStatement,
  getRefusedStatement,
  getRowsBeforeStatement,
  getSendingStatement,
  getTrackingStatements,
  PREPARING_STATEMENTS,
} from './exchange-statements';
import type { KeyColumns } from './exchange-statements';
import { isAnswered, readSentVersion } from './sent-version';
import type { PendingVersion, SentVersion } from './sent-version';
import { getReadWaitingStatement } from './waiting-fields';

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
