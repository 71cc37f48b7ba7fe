/*
 * Settles the versions that were sent and are still noted as pending, by comparing them with the
 * documents that the back end shows. `recognize` gathers what the comparison needs, lets
 * `findArrivals` judge each pending version, and turns each outcome into SQL statements that run
 * in one transaction at the end. The notes themselves live in the database, in `xxxExchanges` and
 * `xxxRowsBefore`, so the service holds no state between calls. Documents that had no key when
 * they left take a path of their own, since their key is only learnt here.
 */
import { inject, Injectable } from '@angular/core';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { sqlName } from '#lib/storage/database/table-columns';
import type { FileNames } from '#lib/synchronisation/plan/file-names';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlStatement } from '#platform';
import { ExchangeService } from './exchange.service';
import type { LocalRows } from './exchange.service';
import {
  getForgottenStatement,
  getKeyStatements,
  getOvertakenStatements,
  getPartlyShownStatements,
  getReceivedStatement,
  getShownStatements,
  UNKNOWN_VERSION,
} from './exchange-statements';
import type { CommonVersion, KeyColumns } from './exchange-statements';
import { getKeptTimesStatements } from './kept-times';
import { areTimesKept, findArrivals, isAnswered, isReplaceable } from './sent-version';
import type { Arrival, PendingVersion, WebVersion } from './sent-version';
import { findAdaptedValues, findSettledValues } from './settled-values';
import { getNamingStatements, readFileNames } from './thumbnail-statements';
import type { UnsentFields } from './unsent-fields';
import {
  getBaseStatement,
  getForgetWaitingStatement,
  getWaitingStatements,
} from './waiting-fields';

type ArrivedVersion = Extract<Arrival, { outcome: 'arrived' }>;

/** A table, and what the back end shows of it. */
interface ShownTable {
  name: string;
  fields: readonly TableField[];
  rows: ReadonlyMap<number, DocumentRecord>;
  webVersions: ReadonlyMap<unknown, WebVersion>;
  columns: KeyColumns;
  names: FileNames;
  /**
   * Set when the versions were sent a moment ago. Those that had a key then stay noted, and only
   * new documents are settled.
   */
  hasJustLeft: boolean;
}

/** Finds out what became of the versions that left, and notes it in the local database. */
@Injectable({ providedIn: 'root' })
export class ArrivalService {
  private readonly exchangeService = inject(ExchangeService);
  private readonly timeStampService = inject(TimeStampService);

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
    const { name } = table;
    const uniqKey = StaticConfig.getUniqKey(name);
    // A new document may be any that the back end shows.
    const isAnyNew = pending.some(({ key }) => !key);
    // Matching is strict: a key 5 does not find a document whose key is the text "5".
    const pendingKeys = new Set(pending.map(({ key }) => key));
    const webVersions = this.toVersions(
      webDocuments.filter((document) => isAnyNew || pendingKeys.has(document[uniqKey])),
      uniqKey,
    );
    // The condition becomes a plain `true` or `false`, so the keys of the table are read only when
    // some pending document has none yet. Otherwise `knownKeys` stays empty.
    const results = await run.database.transaction([
      ...getKeptTimesStatements(name, areTimesKept(pending, webVersions)),
      { sql: `SELECT ${sqlName(uniqKey)} AS key FROM ${sqlName(name)} WHERE ${isAnyNew}` },
    ]);
    // The statements for the kept times may be several, or vary in number, so the results are
    // counted from the end: the last of those, then the keys. A statement added after the query
    // for the keys would shift both.
    const [keptTimes, keys] = results.slice(-2).map(({ rows }) => rows);
    const knownKeys = new Set(keys.map(({ key }) => key));
    const manners = {
      unnamed: run.unnamedFields.get(name) ?? [],
      keepsTimes: keptTimes.length > 0,
    };
    // The key is left out of the fields, so it is not compared as if it were content.
    const shownTable: ShownTable = {
      name,
      fields: table.fields.filter((field) => field.name !== uniqKey),
      rows: new Map(documents.map((row) => [row.xxx_id, row])),
      webVersions,
      columns: await this.exchangeService.findKeyColumns(run, name),
      names: await readFileNames(
        run.database,
        name,
        pending.flatMap(({ key }) => key ?? []),
      ),
      hasJustLeft,
    };
    const { fields, names } = shownTable;
    const versions = new Map(pending.map((version) => [version.localId, version]));
    const statements = findArrivals(
      pending,
      webVersions,
      knownKeys,
      fields,
      names,
      manners,
    ).flatMap((arrival) =>
      this.getStatements(versions.get(arrival.localId) as PendingVersion, arrival, shownTable),
    );
    // Rows may change between the reading and this write. The statements therefore subtract the
    // sent changes from the current count instead of setting it: with 3 changes of which 2 were
    // sent, 1 remains to be sent.
    await run.database.transaction(statements);
    return statements.length > 0;
  }

  private toVersions(
    documents: readonly DocumentRecord[],
    uniqKey: string,
  ): Map<unknown, WebVersion> {
    return new Map(
      documents.map((document) => {
        // A missing, zero or unreadable time gives `null`, not the start of the epoch.
        const time = Number(document.xxx_last_update);
        const milliseconds = time ? this.timeStampService.toBackEndMilliseconds(time) : null;
        return [document[uniqKey], { document, time: milliseconds }];
      }),
    );
  }

  private getStatements(
    version: PendingVersion,
    arrival: Arrival,
    table: ShownTable,
  ): SqlStatement[] {
    const { name, fields, rows, webVersions, hasJustLeft } = table;
    const { localId, key, sent } = version;
    // A function, so that the values are worked out only for the two outcomes that use them.
    const getSettledStatement = () =>
      getBaseStatement(name, localId, findSettledValues(version, arrival, fields, webVersions));
    switch (arrival.outcome) {
      case 'lost':
        return [getForgottenStatement(name, localId), getSettledStatement()];
      case 'overtaken':
        return [...getOvertakenStatements(name, localId), getSettledStatement()];
      case 'replaced': {
        // The time 0 stands for a version that the back end no longer holds, so the row is not
        // taken for up to date with what others have stored there.
        const common = { webTime: UNKNOWN_VERSION, rowTime: sent.rowTime };
        const row = rows.get(localId) ?? {};
        const adapted = findAdaptedValues(version, row, fields, webVersions);
        // A version that had a key and has just left yields no statements, so it stays pending. If
        // that holds for all of them, `recognize` answers false.
        return hasJustLeft && key
          ? []
          : [
              ...getSettlingStatements(name, version, common, arrival),
              getBaseStatement(name, localId, adapted),
            ];
      }
      case 'arrived':
        return this.getArrivedStatements(version, arrival, table);
    }
  }

  private getArrivedStatements(
    version: PendingVersion,
    arrival: ArrivedVersion,
    { name, webVersions, columns, names, hasJustLeft }: ShownTable,
  ): SqlStatement[] {
    const { localId, key, sent } = version;
    const isKept = hasJustLeft && !!key;
    const isUnsent = arrival.unsent.length > 0;
    // While fields are still lacking, nothing is noted about a version that has just left; a later
    // run decides.
    if (isKept && isUnsent) {
      return [];
    }
    const { time: webTime, rowTime } = sent;
    const now = this.timeStampService.toBackEndMilliseconds(Date.now() / 1000);
    // Even an arrived version stays noted while another may still take its place. This asks for a
    // key, no lacking fields, and the very time that was sent. A new document meets neither this
    // nor `isKept`, so it is settled at once.
    const mayBeReplaced =
      !!key && !isUnsent && arrival.webTime === webTime && isReplaceable(version, now);
    const there = webVersions.get(arrival.key)?.document ?? {};
    // The key comes first. Writing it makes the trigger count a change, which `getKeyStatements`
    // takes back: with 2 changes, all sent, the count goes to 3, back to 2, and settling brings it
    // to 0. A version that stays noted is marked as received only once.
    return [
      ...(key ? [] : getKeyStatements(name, localId, arrival.key, columns)),
      ...(isKept || mayBeReplaced
        ? [
            ...(isAnswered(version)
              ? []
              : [getReceivedStatement(name, localId, { webTime, rowTime, endedAt: now })]),
            // Pictures that are fetched meanwhile end what stays noted.
            ...getWaitingStatements(name, localId, arrival.waiting),
          ]
        : getSettlingStatements(name, version, { webTime: arrival.webTime, rowTime }, arrival)),
      ...getNamingStatements(name, [{ key: arrival.key, here: sent.document, there }], names),
    ];
  }
}

/** The back end shows what was sent last, or what others have made of it. Some fields may still lack. */
function getSettlingStatements(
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
  // The lacking fields are emptied in the common version, so that they differ from the row and are
  // found as changes again. With 2 changes, both sent, the count becomes 2 - 2 + 1 = 1, which
  // keeps the row due for sending.
  const empty = Object.fromEntries(unsent.map((name) => [name, null]));
  return [
    ...getPartlyShownStatements(table, localId, common, { ...sent.document, ...empty }),
    getForgetWaitingStatement(table, localId),
  ];
}
