/*
 * Posts the documents that the plan lists as new and stores the key from each reply with the local
 * row. LeavingDocumentsService hands over each row with its copy; the files go into the copy, the
 * copy is posted, then the key is taken from the reply and stored. The plan is also written to: a
 * document that needs a second sending is added to its updates, so those must be sent after this
 * has run.
 */
import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { KeyColumns } from '#lib/synchronisation/exchanges/exchange-statements';
import { dateAfter } from '#lib/synchronisation/plan/compare-documents';
import { ExchangeService } from '#lib/synchronisation/exchanges/exchange.service';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { LeavingDocumentsService } from './leaving-documents.service';
import type { LeavingDocument } from './leaving-documents.service';
import { SyncUploadFileService } from './sync-upload-file.service';

/** Holds the key of the new document. */
type PostReply = DocumentRecord | null;

/** Sends new documents to the back end, and keeps the keys that it gives them. */
@Injectable({ providedIn: 'root' })
export class CreateOnWebService {
  private readonly exchangeService = inject(ExchangeService);
  private readonly leavingDocuments = inject(LeavingDocumentsService);
  private readonly uploadFileService = inject(SyncUploadFileService);
  private readonly report = inject(SyncReportService);

  /** Table by table, so that a document leaves with the keys of those that it relates to. */
  async postElementsAndUpdateDbWebId(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.report.eachTable('executeWebPost', plan.tablesOrder, (table) =>
      this.postElementsForTable(plan, run, table),
    );
  }

  private async postElementsForTable(plan: SyncPlan, run: SyncRun, table: string): Promise<void> {
    const elements = plan.elementsToCreateOnWeb[table];
    if (elements.length === 0) {
      return;
    }
    const columns = await this.exchangeService.findKeyColumns(run, table);
    const documents = elements.map(({ elementFromDb }) => elementFromDb);
    // An error thrown in this callback goes to sendAll, which notes the document as failed and
    // goes on with the others only if it was a refusal.
    await this.leavingDocuments.sendAll(run, table, documents, async (leaving) => {
      const { row, copy, lost, isChanged } = leaving;
      // This changes the copy in place, so it has to finish before the post.
      await this.uploadFileService.uploadAllFiles(table, copy);
      const reply = await this.postDocument(run, table, copy);
      const key = await this.managePostResponse(run, table, leaving, columns, reply);
      // One that was there already may have changed on both sides. The next run merges it.
      const wasThere = plan.elementsToCreateLocaly[table].some(
        ({ elementFromWeb }) => String(elementFromWeb[columns.uniqKey]) === String(key),
      );
      // A lost document leaves as a repeat of what was sent before, so what the user changed since
      // isn't in it. The current row then follows as an update, with the copy just posted as the
      // back end's state. The keys above are compared as texts, so 7 and '7' count as the same
      // document.
      if (lost && isChanged && !wasThere) {
        const xxx_last_update = dateAfter(row.xxx_last_update, lost.rowTime);
        const elementFromDb = { ...row, xxx_last_update };
        plan.elementsToUpdateOnWeb[table].push({ table, elementFromDb, elementFromWeb: copy });
      }
    });
  }

  private postDocument(run: SyncRun, table: string, copy: DocumentRecord): Promise<PostReply> {
    const url = run.addresses.get(table, 'post');
    return firstValueFrom(run.query.postMultipart<PostReply>(url, copy));
  }

  private async managePostResponse(
    run: SyncRun,
    table: string,
    leaving: LeavingDocument,
    columns: KeyColumns,
    reply: PostReply,
  ): Promise<unknown> {
    const { uniqKey } = columns;
    const key = reply?.[uniqKey];
    // A null reply, an absent field, 0 and an empty text all end here, before anything is stored.
    if (!key) {
      throw new Error(`Response to post on table ${table}, has not uniqKey (${uniqKey}) field`);
    }
    await this.exchangeService.storeKey(run, table, leaving, key, columns);
    return key;
  }
}
