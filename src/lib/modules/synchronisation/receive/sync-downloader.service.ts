import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { QueryParameter } from '#lib/actions/framework/http/query.service.common';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { nextTask } from '#lib/shared/utils/next-task';
import { toColumnValue } from '#lib/storage/database/column-value';
import { getFields } from '#lib/storage/database/table-columns';
import { isMissing } from '#lib/synchronisation/plan/organize-table';
import type { PulledTable, PullReply } from '#lib/synchronisation/plan/sync-organizer.service';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';

/** Asks the back end for the documents of tables. */
@Injectable({ providedIn: 'root' })
export class SyncDownloaderService {
  private readonly timeStampService = inject(TimeStampService);
  private readonly report = inject(SyncReportService);

  /** Answers the tables that came. One that fails is noted and left out. */
  async downloadAll(names: readonly string[], run: SyncRun): Promise<Record<string, PulledTable>> {
    const pulledTables: Record<string, PulledTable> = {};
    const tables = run.sync.tables.filter(({ name }) => name && names.includes(name));
    await run.forEach(tables, async (table) => {
      const name = table.name as string;
      this.report.startTable('downloadDocs', name);
      const response = await this.donwloadOneTable(run, name);
      if (response) {
        this.report.endTable('downloadDocs', name);
        pulledTables[name] = { table, response };
      }
    });
    return pulledTables;
  }

  /** Answers null for a table that fails. Its documents are dated by the clock of the device. */
  async donwloadOneTable(
    run: SyncRun,
    table: string,
    parameters?: QueryParameter[],
  ): Promise<PullReply | null> {
    try {
      const reply = await this.pull(run, table, parameters);
      if (reply.isPartial) {
        this.report.addError('download', new SyncError(getKeylessError(table), table, true));
      }
      return reply;
    } catch (error) {
      console.warn('Error during downloading ', error);
      this.report.addError('download', new SyncError(error, table));
      return null;
    }
  }

  /** Like `donwloadOneTable`, but fails, and may be called when the run has failed. */
  async pull(run: SyncRun, table: string, parameters?: QueryParameter[]): Promise<PullReply> {
    const url = run.addresses.get(table, 'pull');
    const reply = await firstValueFrom(run.query.get<PullReply | null>(url, parameters));
    await nextTask();
    if (!Array.isArray(reply?.documents)) {
      throw new Error(`The answer for table ${table} has no documents`);
    }
    run.checkOwner();
    if (reply.asksForFields) {
      run.tablesWithFields.add(table);
    }
    if (!parameters) {
      this.readKeys(table, reply);
    }
    const isUnnamed = ({ name }: TableField) =>
      !reply.documents.some((document) => name in document);
    run.unnamedFields.set(
      table,
      getFields(table)
        .filter(isUnnamed)
        .map(({ name }) => name),
    );
    if (!run.hasExchanged) {
      // Documents of one run can only be compared when all are dated by the same clock.
      this.timeStampService.saveDeltaTimeStamp(reply);
      run.hasExchanged = true;
    }
    this.timeStampService.retimeAndManageLastUpdateFormats(reply);
    reply.documents.forEach(shortenLineEnds);
    return reply;
  }

  /**
   * Reads the keys as they are stored: with a text in place of a number, all documents would be taken for new
   * ones. Those without a key are left out, unless all are: then it stands elsewhere.
   */
  private readKeys(table: string, reply: PullReply): void {
    const uniqKey = StaticConfig.getUniqKey(table);
    const fields = StaticConfig.databaseManager.tables[table]?.fields ?? [];
    const type = fields.find(({ name }) => name === uniqKey)?.type;
    const documents = reply.documents.filter((document) => !isMissing(document?.[uniqKey]));
    if (documents.length < reply.documents.length) {
      if (documents.length === 0) {
        throw getKeylessError(table);
      }
      reply.documents = documents;
      reply.isPartial = true;
    }
    for (const document of documents) {
      document[uniqKey] = toColumnValue(type, document[uniqKey]);
    }
  }
}

/** Requests end lines with two characters, which would both count in an answer that may only be so long. */
function shortenLineEnds(document: DocumentRecord): void {
  for (const [name, value] of Object.entries(document)) {
    if (typeof value === 'string' && value.includes('\r\n')) {
      document[name] = value.replaceAll('\r\n', '\n');
    }
  }
}

function getKeylessError(table: string): Error {
  const uniqKey = StaticConfig.getUniqKey(table);
  return new Error(`The answer for table ${table} has documents without their key (${uniqKey})`);
}
