/*
 * Gives specs of document actions a database with customers and visits, and short ways to fill it,
 * read it and run an action. A spec calls `useDocuments` while its tests are being collected, then
 * opens the database in a later hook, and only then creates or reads documents. The events that
 * actions send are gathered in one shared list.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, toArray } from 'rxjs';
import { createAction, useActions } from '#lib/actions/framework/testing/test-actions';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import type { Migration } from '#lib/documents/config-document';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import {
  createTable,
  field,
  loadMigrations,
  relation,
} from '#lib/storage/database/testing/test-schema';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';

export const CUSTOMERS = createTable('01', 'customer', field('api_id', 'INTEGER'), field('name'));
export const VISITS = createTable(
  '02',
  'visit',
  field('api_id', 'INTEGER'),
  field('remark'),
  field('code'),
  field('plan', 'JSON'),
  relation('client', 'customer', 'customer'),
);

/** What the page heard during the test. */
export const events: DynamicEvent[] = [];

/** Starts the services that actions on documents reach, on a new device for each test. */
export function useDocuments(...migrations: Migration[]): ReturnType<typeof useTestPlatform> {
  const phone = useTestPlatform();
  useActions();
  beforeEach(() => {
    loadMigrations(...migrations);
    // Emptied in place, because specs import this very array and hold on to it.
    events.length = 0;
    TestBed.inject(TransferService).dynamicEvents.subscribe((event) => events.push(event));
  });
  return phone;
}

export function openDatabase(name = 'project'): Promise<unknown> {
  return firstValueFrom(TestBed.inject(DatabaseSQLService).initAndMigrate(name));
}

/**
 * Writes straight through the database service, so no action runs and no SubmitForm event is
 * recorded.
 */
export async function create(table: string, document: DocumentRecord): Promise<StoredDocument> {
  const creation = TestBed.inject(DatabaseSQLService).createDocument(table, document);
  return (await firstValueFrom(creation)).document as StoredDocument;
}

/** All documents of the table as a list shows them. */
export function read(table: string): Promise<StoredDocument[]> {
  return firstValueFrom(TestBed.inject(DatabaseSQLService).getAllDocuments(table, true));
}

/** Runs one action to its end. */
export function run(
  name: string,
  values: Record<string, unknown> = {},
  context: Context = {},
): Promise<ActionReport[]> {
  const reports = createAction(name, values).execute(new ActionsReport(), context);
  // Waits for the stream to complete and gives its reports in order; an error rejects the promise,
  // and a run without an end leaves it pending.
  return firstValueFrom(reports.pipe(toArray()));
}
