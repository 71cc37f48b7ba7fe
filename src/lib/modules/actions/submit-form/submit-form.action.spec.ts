/*
 * Runs the SubmitForm action against a test database and checks what comes out of it: the report
 * or rejection, the rows, the context and the announced event. A test builds a context with
 * `formContext`, passes it through `submit`, and reads the table back with `read`. The database is
 * opened again before each test and the list of events is emptied, so local ids can be written
 * down as plain numbers. A refused write shows up as a report with the result "error", whereas
 * other failures reject the promise.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { createAction } from '#lib/actions/framework/testing/test-actions';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { Context } from '#lib/config-forms/definitions/context';
import type { FormData } from '#lib/config-forms/definitions/context';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { DocumentRecord } from '#lib/documents/document-types';
import { Config } from '#lib/shared/config';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { rememberDocument } from '#lib/storage/store/known-document';
import { platform } from '#platform';
import {
  create,
  CUSTOMERS,
  events,
  openDatabase,
  read,
  run,
  useDocuments,
  VISITS,
} from './testing/test-documents';

/**
 * Has to stand above the hook below: it registers the hook that loads the migrations, and these
 * must be there when the database opens.
 */
const phone = useDocuments(CUSTOMERS, VISITS);
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  // The promise is returned so that a test starts only after the migrations have run.
  return openDatabase();
});

/**
 * Stands for a new form with an empty base document unless `formData` says otherwise. The typed
 * values are spread last, so they win over an `inProgressFormValue` in `formData`.
 */
function formContext(
  inProgressFormValue: Record<string, unknown>,
  formData: Partial<FormData> = {},
): Context & { formData: FormData } {
  const record = { formType: 'new' as const, baseDocument: {}, formId: 'form', ...formData };
  return { ...new Context(), formData: { ...record, inProgressFormValue } };
}

const toVisits = { type: 'storeDB', database: 'visit' };
/**
 * Later values win, so a test can replace the type or the table. The promise settles when the
 * action completes, so a run that never ends leaves it pending.
 */
const submit = (context: Context, values: object = {}) =>
  run('SubmitForm', { ...toVisits, ...values }, context);

/** Pieces that write into the document. */
const addData = (...pieces: Record<string, unknown>[]) => ({
  addDataToForm: pieces.map((piece) => StaticDecoder.createClass('ManageData', piece)),
});

/** A value that no column takes. */
const refused = { remark: ['a', 'list'] };

describe('a new document', () => {
  it('is stored, handed to the run and announced', async () => {
    // Without fake timers this replaces only the date, so asynchronous work goes on. The row keeps
    // whole seconds: 1_700_000_000_600 ms are 1_700_000_000.6 s and are stored as 1_700_000_001.
    vi.setSystemTime(1_700_000_000_600);
    const context = formContext({ remark: 'late', undefined: 1 });
    expect(await submit(context)).toMatchObject([{ result: 'success' }]);
    vi.useRealTimers();

    const stored = { xxx_id: 1, xxx_last_update: 1_700_000_001, api_id: -1, remark: 'late' };
    expect(await read('visit')).toMatchObject([stored]);
    expect(context.submitedDocument).toMatchObject(stored);
    const { formData, submitedDocument } = context;
    // `toEqual` on the whole list also proves that there was exactly one event, and that it
    // carries the document that the context got.
    expect(events).toEqual([
      { type: 'SubmitForm', data: { formId: 'form', formData, document: submitedDocument } },
    ]);
  });

  it('takes what the pieces compute from its local id', async () => {
    // The order counts: the first piece makes "V1" from the local id 1, and the second reads that
    // code. Its stream never completes, so the first value has to be enough. The dismissed piece
    // must not overwrite the remark with "no".
    const pieces = addData(
      { evalKey: 'document.code', evalValue: '"V" + document.xxx_id' },
      { evalKey: 'document.remark', evalValue: 'rxjs.concat(rxjs.of(document.code), rxjs.NEVER)' },
      { evalKey: 'document.remark', value: 'no', isDismissed: true },
    );
    await submit(formContext({ remark: '' }), pieces);
    expect(await read('visit')).toMatchObject([{ code: 'V1', remark: 'V1' }]);
  });

  it('counts among the others while its number is computed, and is gone if that never ended', async () => {
    // Counts the rows of the table while the new one is being completed. The first document gets 1
    // and the second 2, which works only if the row is inserted before its pieces are computed.
    const evalValue =
      "accessStoreService.getDocuments('visit', [], []).pipe(rxjs.map((all) => all.length))";
    const number = addData({ evalKey: 'document.code', evalValue });
    await submit(formContext({ remark: 'a' }), number);
    await submit(formContext({ remark: 'b' }), number);
    const endless = addData({ evalKey: 'document.code', evalValue: 'rxjs.NEVER' });
    // Not awaited, since this run never ends. Its row can be seen nevertheless, so the test polls
    // for it.
    void submit(formContext({ remark: 'c' }), endless);
    const numbered = [{ code: '1' }, { code: '2' }];
    await vi.waitFor(async () =>
      expect(await read('visit')).toMatchObject([...numbered, { remark: 'c' }]),
    );
    // Another time origin makes the next opening look like a new start of the application. The row
    // with the endless computation is then gone, and the two numbered ones stay.
    vi.spyOn(performance, 'timeOrigin', 'get').mockReturnValue(2);
    await openDatabase();
    expect(await read('visit')).toMatchObject(numbered);
    expect(await read('visit')).toHaveLength(2);
  });

  it('can be submitted again when it was refused, and stands there once', async () => {
    // One action serves all presses, because it holds `unfinishedRows`; `run` would create a new
    // action for each press and lose the row that was begun.
    const action = createAction('SubmitForm', {
      ...toVisits,
      ...addData({ evalKey: 'document.remark', evalValue: 'context.formData.note' }),
    });
    const context = formContext({ code: 'A' });
    const press = () => firstValueFrom(action.execute(new ActionsReport(), context));
    Object.assign(context.formData, { note: ['a', 'list'] });
    expect(await press()).toMatchObject({ result: 'error', errorMessages: expect.any(String) });
    expect(await press()).toMatchObject({ result: 'error' });
    expect([context.submitedDocument, events]).toEqual([undefined, []]);

    // The third press goes on with the row of the refused ones: it still has the local id 1, but
    // takes the code "B" that is in the form now.
    Object.assign(context.formData, { note: 'done', inProgressFormValue: { code: 'B' } });
    expect(await press()).toMatchObject({ result: 'success' });
    expect(await read('visit')).toMatchObject([{ xxx_id: 1, code: 'B', remark: 'done' }]);

    // Once the document is complete its row is not used again, so one more press adds a second
    // document.
    await press();
    expect(await read('visit')).toHaveLength(2);
  });
});

it('says once what a form asks for and no column keeps', async () => {
  const value = { remark: 'a', hint: 'typed', more: '', client_localDB: 1 };
  await submit(formContext(value));
  await submit(formContext({ ...value, hint: 'again' }));
  // Two submissions with different hints give a single warning, although each ran in an action of
  // its own. The relation's `client_localDB` causes none.
  expect(vi.mocked(console.warn).mock.calls).toEqual([
    ['What is typed into "hint" of form is lost: visit has no such column'],
  ]);
});

describe('an edited document', () => {
  let baseDocument: DocumentRecord;
  // Runs after the outer hook has opened the database, so this document has the local id 1.
  beforeEach(async () => (baseDocument = await create('visit', { remark: 'a', code: 'A' })));

  const edit = (value: Record<string, unknown>) =>
    formContext(value, { formType: 'edit', baseDocument });

  it('keeps the key that the back end gave it meanwhile, and what the form does not show', async () => {
    // A second row shows that the edit changes no other document.
    await create('visit', { remark: 'other' });
    const database = await platform.databases.open('project');
    // Changes only the table: the base document in the form still lacks the key 57, and saving
    // must not write the old value back.
    await database.run('UPDATE visit SET api_id = 57 WHERE xxx_id = 1');
    // Only the piece with `doOnUpdate` applies to an edit. The other one is for new documents, so
    // the code remains "A".
    const pieces = addData(
      { evalKey: 'document.plan', evalValue: '[1]', doOnUpdate: true },
      { evalKey: 'document.code', value: 'only new ones' },
    );
    await submit(edit({ remark: 'b' }), pieces);
    const stored = { xxx_id: 1, api_id: 57, remark: 'b', code: 'A', plan: [1] };
    expect(await read('visit')).toMatchObject([stored, { remark: 'other' }]);
    expect(baseDocument).toMatchObject(stored);
  });

  it('keeps what else was stored while the form was open, but not over a change on purpose', async () => {
    rememberDocument(baseDocument);
    const database = await platform.databases.open('project');
    await database.run("UPDATE visit SET code = 'B'");
    await submit(edit({ remark: 'b' }));
    expect(await read('visit')).toMatchObject([{ remark: 'b', code: 'B' }]);

    await database.run("UPDATE visit SET code = 'C', plan = '[1]'");
    // A change in the base document itself counts as made on purpose, so "D" wins over the stored
    // "C". The plan was changed only in the table and is kept from there.
    baseDocument['code'] = 'D';
    await submit(edit({ remark: 'b' }));
    expect(await read('visit')).toMatchObject([{ remark: 'b', code: 'D', plan: [1] }]);
  });

  it('that nobody remembers keeps what was stored later', async () => {
    const database = await platform.databases.open('project');
    await database.run("UPDATE visit SET code = 'B', xxx_last_update = 5");
    await submit(edit({ remark: 'c' }));
    expect(await read('visit')).toMatchObject([{ remark: 'c', code: 'B' }]);
  });

  it('stays as it is when it was refused, in the form too', async () => {
    // A copy is needed, since a successful edit writes into the base document; comparing the
    // object with itself would prove nothing.
    const before = structuredClone(baseDocument);
    expect(await submit(edit(refused))).toMatchObject([{ result: 'error' }]);
    expect(await read('visit')).toEqual([before]);
    expect(baseDocument).toEqual(before);
  });

  it('fails when it was deleted', async () => {
    const database = await platform.databases.open('project');
    await database.run('UPDATE visit SET xxx_deleted = 1');
    // This is no `FailedWrite`, so `execute` passes the error on and the promise rejects instead
    // of giving a report.
    await expect(submit(edit({ remark: 'b' }))).rejects.toThrow('not there any more');
  });

  it('is left alone by its duplicate', async () => {
    // Copied first, because the base document loses its local id when the duplicate is stored. The
    // piece needs no `doOnUpdate` here, as a duplicate is a new document.
    const original = structuredClone(baseDocument);
    const duplicate = formContext({ remark: 'b' }, { formType: 'duplicate', baseDocument });
    await submit(duplicate, addData({ evalKey: 'document.plan', evalValue: '[1]' }));
    const copy = { xxx_id: 2, api_id: -1, remark: 'b', code: 'A', plan: [1] };
    expect(await read('visit')).toMatchObject([original, copy]);
    expect(baseDocument).not.toHaveProperty('xxx_id');
  });
});

describe('a relation', () => {
  // A link is a pair: `client` holds the key from the back end, or -1 without one, and
  // `client_localDB` the local id, or -2 when it is not used. With the key 57 the pair is 57 and
  // -2; with the key -1 the local id 2 has to do. The long key is a text because a JavaScript
  // number cannot hold it exactly.
  it.each([
    { key: 57, pair: { client: 57, client_localDB: -2 } },
    {
      key: '1234567890123456789',
      pair: { client: '1234567890123456789', client_localDB: -2 },
    },
    { key: -1, pair: { client: -1, client_localDB: 2 } },
    { key: null, pair: { client: -1, client_localDB: -2 } },
  ])('to a document with the key $key gives $pair', async ({ key, pair }) => {
    await create('customer', { name: 'Ada' });
    // Only null skips Bob, as -1 is truthy. The local id 2 then points to nobody, and the pair
    // says that there is no link.
    if (key) {
      await create('customer', { name: 'Bob', api_id: key });
    }
    await submit(formContext({ client_localDB: 2 }));
    expect(await read('visit')).toMatchObject([pair]);
  });

  it('shows a visit of the second unknown customer once, also after an edit', async () => {
    await create('customer', { name: 'Ada' });
    await create('customer', { name: 'Bob' });
    const context = formContext({ remark: 'a', client_localDB: 2 });
    await submit(context);
    expect(await read('visit')).toMatchObject([{ remark: 'a', customer: { name: 'Bob' } }]);

    const baseDocument = context.submitedDocument;
    const value = { remark: 'b', client_localDB: 2 };
    await submit(formContext(value, { formType: 'edit', baseDocument }));
    const visits = await read('visit');
    expect(visits).toMatchObject([{ remark: 'b', customer: { name: 'Bob' } }]);
    // Neither customer has a key from the back end. A join by key alone could match both and list
    // the visit twice, hence the check of the length.
    expect(visits).toHaveLength(1);
  });

  // The form shows an unresolved link as its local part. Saving that value unchanged (-2 or 9)
  // keeps the link, while null is a choice of the user and clears the key 57 to -1.
  it.each([
    { link: { client: 57, client_localDB: -2 }, value: -2, stored: { client: 57 } },
    { link: { client: -1, client_localDB: 9 }, value: 9, stored: { client_localDB: 9 } },
    { link: { client: 57, client_localDB: -2 }, value: null, stored: { client: -1 } },
  ])('to a row that is not here becomes $stored for the value $value', async (test) => {
    const baseDocument = await create('visit', { remark: 'a', ...test.link });
    const value = { remark: 'b', client_localDB: test.value };
    await submit(formContext(value, { formType: 'edit', baseDocument }));
    expect(await read('visit')).toMatchObject([{ remark: 'b', ...test.stored }]);
  });

  it.each([
    { evalKey: 'document.client', evalValue: 'context.customer' },
    { evalKey: 'document.client_localDB', evalValue: 'context.customer.xxx_id' },
  ])('links as a form does when $evalKey gets $evalValue', async (piece) => {
    await create('customer', { name: 'Ada', api_id: 57 });
    await create('customer', { name: 'Bob' });
    await create('customer', { name: 'Eve' });
    const database = await platform.databases.open('project');
    // A key of NULL has to count as no key, just like Bob's, so the visit for Eve is linked by her
    // local id 3.
    await database.run("UPDATE customer SET api_id = NULL WHERE name = 'Eve'");
    for (const customer of await read('customer')) {
      await submit(Object.assign(formContext({}), { customer }), addData(piece));
    }
    expect(await read('visit')).toMatchObject([
      { client: 57, client_localDB: -2 },
      { client_localDB: 2, customer: { name: 'Bob' } },
      { client_localDB: 3, customer: { name: 'Eve' } },
    ]);
  });

  // The same link typed into a form fails in the next test; a piece that sets the local id
  // directly is taken as it is.
  it('keeps the local id that a piece gives where the key is a text', async () => {
    await create('customer', { api_id: 'AB' });
    await submit(formContext({}), addData({ evalKey: 'document.client_localDB', value: 1 }));
    expect(await read('visit')).toMatchObject([{ client_localDB: 1 }]);
  });

  it('fails for a key that is a text, and for a field that is none', async () => {
    await create('customer', { api_id: 'AB' });
    await expect(submit(formContext({ client_localDB: 1 }))).rejects.toThrow(
      '"client" should be -1 or a positive integer, not "AB"',
    );
    // `code` is a plain column and no relation, so it has no local counterpart to fill.
    await expect(submit(formContext({ code_localDB: 1 }))).rejects.toThrow('"code"');
    expect(await read('visit')).toEqual([]);
  });
});

// The cases fail at different points: a missing type or form data before anything is saved, an
// unknown type in `store`, and an unknown table once its name is used. None of them may announce
// anything.
it.each([
  [{ type: null }, {}, 'You should define a type for SubmitForm action'],
  [{ type: 'guess' }, {}, 'guess'],
  [{ database: 'nothing' }, {}, 'no table defined with name nothing'],
  [{}, { formData: undefined }, 'No formData, maybe you use a Button instead of a SubmitButton'],
])('fails with %j and %j', async (values, context, message) => {
  await expect(submit({ ...formContext({}), ...context }, values)).rejects.toThrow(message);
  expect(events).toEqual([]);
});

// The expression takes precedence over the table "visit" from `toVisits`. One value is enough,
// even if the stream never ends. A failed evaluation becomes a report, and does not fall back to
// "visit".
it.each([
  ['currentRoute', 'success'],
  ['rxjs.concat(rxjs.of(currentRoute), rxjs.NEVER)', 'success'],
  ['nobody', 'error'],
  ['rxjs.throwError(() => "late")', 'error'],
])('takes its table from %s: %s', async (evalDatabase, result) => {
  const context = { ...formContext({ name: 'Ada' }), currentRoute: 'customer' };
  expect(await submit(context, { evalDatabase })).toMatchObject([{ result }]);
  expect([await read('customer'), await read('visit')]).toMatchObject([
    result === 'success' ? [{ name: 'Ada' }] : [],
    [],
  ]);
});

describe('into the store', () => {
  const value = { user: 'ann', badgeNumber: '12', note: 'x' };
  const fieldOf = (piece: object) => StaticDecoder.createClass('StorageField', { ...piece });
  const stored = (key: string) => TestBed.inject(AccessStoreService).getData(key, 'static');
  const store = (...fields: object[]) =>
    submit(formContext(value), { type: 'storeLocal', fields: fields.map(fieldOf) });

  it('go the configured values', async () => {
    const login = { fiedlInStore: 'login', fieldInForm: 'user' };
    const badge = { fiedlInStore: 'badge', fieldInForm: 'badgeNumber', crypted: true };
    const note = { fiedlInStore: 'note', fieldInForm: 'note', saveInStorage: true };
    const dismissed = { fiedlInStore: 'user', fieldInForm: 'user', isDismissed: true };
    expect(await store(login, badge, note, dismissed)).toMatchObject([{ result: 'success' }]);
    expect([stored('login'), stored('badge'), stored('user')]).toEqual([
      'ann',
      undefined,
      undefined,
    ]);
    // An encrypted value goes to the secure store and cannot be read as a static one. Only the
    // note has `saveInStorage`, so only it reaches the settings, as JSON; the login stays in
    // memory.
    expect(phone.secureStore.get('1234_badge')).toBe('12');
    expect(['login', 'badge', 'note'].map((key) => phone.settings.get(`1234_${key}`))).toEqual([
      null,
      null,
      '"x"',
    ]);
    expect(events).toMatchObject([{ type: 'SubmitForm', data: { document: null } }]);
  });

  it('go all values when none is configured', async () => {
    await store();
    expect([stored('user'), stored('badgeNumber'), stored('note')]).toEqual(['ann', '12', 'x']);
  });

  it('goes no value when the device is full', async () => {
    vi.spyOn(phone.settings, 'set').mockImplementation(() => {
      throw new Error('full');
    });
    // `saveInStorage` is needed here, since a value without it does not get to the settings and
    // would not fail.
    const reports = await store({ fiedlInStore: 'a', fieldInForm: 'user', saveInStorage: true });
    expect(reports).toMatchObject([{ result: 'error', errorMessages: 'full' }]);
    expect(events).toEqual([]);
  });
});

it('hides the soft keyboard of a phone, but not while the user is typing', async () => {
  const input = document.body.appendChild(document.createElement('input'));
  input.focus();
  // "Form" marks a form that saves by itself, and the focus must stay in the input. The second
  // submission has no such origin and takes the focus away, except on the web.
  await submit({ ...formContext({}), OriginElement: 'Form' });
  expect(document.activeElement).toBe(input);
  await submit(formContext({}));
  expect(document.activeElement === input).toBe(Config.IS_WEB);
  input.remove();
});
