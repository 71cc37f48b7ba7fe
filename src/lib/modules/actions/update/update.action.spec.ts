/*
 * Runs the Update action against a real table and checks three things: the stored row, the
 * selected document in memory, and the events sent. Many tests change the row by SQL behind the
 * document's back, so that memory and table differ when the action starts.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { createAction } from '#lib/actions/framework/testing/test-actions';
import {
  create,
  CUSTOMERS,
  events,
  openDatabase,
  read,
  run,
  useDocuments,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { StoredDocument } from '#lib/documents/document-types';
import { platform } from '#platform';

useDocuments(CUSTOMERS, VISITS);

let selectedDocument: StoredDocument;
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await openDatabase();
  // The starting point of each test: the row and this object agree until a test changes one of
  // them.
  selectedDocument = await create('visit', { remark: 'a', code: '0' });
});

/**
 * Goes straight to the database, so selectedDocument does not learn of the change.
 */
const change = async (sql: string) => (await platform.databases.open('project')).run(sql);
const update = (values: object) => run('Update', { ...values }, { selectedDocument });

it('writes the text, keeps the key that came since, and loads all lists again', async () => {
  await change('UPDATE visit SET api_id = 57');
  // Milliseconds, while the row keeps whole seconds: 1,700,000,000,400 is stored as 1,700,000,000.
  vi.setSystemTime(1_700_000_000_400);
  expect(await update({ field: 'code', to: '1' })).toMatchObject([{ result: 'success' }]);
  vi.useRealTimers();
  const stored = { remark: 'a', code: '1', api_id: 57, xxx_last_update: 1_700_000_000 };
  expect(await read('visit')).toMatchObject([stored]);
  // The same object is brought up to date, including the api_id that it lacked before.
  expect(selectedDocument).toMatchObject(stored);
  expect(events).toEqual([{ type: 'ReloadList', data: {} }]);
});

// The remark in memory is still 'a'; writing the whole document back would undo the 'b' in the
// table.
it('keeps what was stored since the list was read', async () => {
  await change("UPDATE visit SET remark = 'b', xxx_last_update = 5");
  await update({ field: 'code', to: '1' });
  expect(await read('visit')).toMatchObject([{ remark: 'b', code: '1' }]);
  expect(selectedDocument).toMatchObject({ remark: 'b', code: '1' });
});

it('writes what an expression changed in the document before, and keeps what others store', async () => {
  await change("UPDATE visit SET code = 'B'");
  // The expression alters remark in memory, then an Update without a field has to store it. The
  // code in memory is still '0' but was not altered, so the 'B' in the table has to stay.
  const actions = [
    createAction('ExecuteExpression', { expression: "selectedDocument.remark = 'x'" }),
    createAction('Update', { queueOrder: 1 }),
  ];
  await firstValueFrom(TestBed.inject(ActionService).executeActions(actions, { selectedDocument }));
  expect(await read('visit')).toMatchObject([{ remark: 'x', code: 'B' }]);
});

it('empties a field with an empty text, also after it was stored and loaded again', async () => {
  const action = createAction('Update', { field: 'code', to: '' });
  // The trip through the storable form and JSON shows that the empty text is not lost like a
  // missing value.
  const stored = AttributeManager.getStorableObject(action);
  await run('Update', JSON.parse(JSON.stringify(stored.object)), { selectedDocument });
  expect(await read('visit')).toMatchObject([{ code: '' }]);
});

it('only marks the document as changed when there is no field', async () => {
  await update({});
  const [visit] = await read('visit');
  expect(visit).toMatchObject({ remark: 'a', code: '0' });
  expect(visit.xxx_last_update).toBeGreaterThan(0);
});

// Two ways to fail: the row is marked as deleted, or a trigger aborts the UPDATE.
it.each([
  'UPDATE visit SET xxx_deleted = 1',
  "CREATE TRIGGER refuse BEFORE UPDATE ON visit BEGIN SELECT RAISE(ABORT, 'no'); END",
])('reports an error and leaves the document as it was after: %s', async (sql) => {
  await change(sql);
  // A copy is needed, because a successful update changes selectedDocument in place.
  const before = structuredClone(selectedDocument);
  expect(await update({ field: 'code', to: '1' })).toMatchObject([{ result: 'error' }]);
  expect(selectedDocument).toEqual(before);
  expect(await read('visit')).toMatchObject([{ code: '0' }]);
  expect(events).toEqual([]);
});

// Here the run itself rejects, whereas a failed write above ends in a report with the result
// 'error'.
it('fails without a selected document', async () => {
  await expect(run('Update', { field: 'code', to: '1' })).rejects.toThrow('selected document');
});
