/*
 * Runs real form components against a test database and checks which rows of the visit table
 * result. `ShownForm` puts a form with a save button on a page; a test types into it, presses the
 * button or lets the form save by itself, and hands the expected rows to `stored`. The button and
 * the self-saving forms share one action list, so both ways of saving meet in the same store.
 * Saving goes on after `type` and `press` have returned, hence tests wait with `stored` instead of
 * reading the table at once.
 */
import { TestBed } from '@angular/core/testing';
import { filter, firstValueFrom } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import {
  create,
  CUSTOMERS,
  openDatabase,
  read,
  useDocuments,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import type { EntryData } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { ElementModule } from '#lib/base/element.module';
import { loadAllKinds, TestPage } from '#lib/elements/framework/testing/test-page';
import type { StoredDocument } from '#lib/documents/document-types';
import { platform } from '#platform';

const piece = (name: string, object: object) => ({ class: name, object });
/**
 * The input is found in the page by `#key`, while the question itself has the id `key-id`. As
 * `values` comes last, it may replace any of these defaults.
 */
const text = (key: string, values: object = {}) =>
  piece('LabelAndTextQuestion', { id: `${key}-id`, key, label: key, ...values });
const save = piece('SubmitForm', { id: 'save', type: 'storeDB', database: 'visit' });
const actionList = piece('ActionList', { actions: [save] });

beforeEach(() => {
  TestBed.configureTestingModule({ imports: [ElementModule] });
  vi.spyOn(console, 'warn').mockReturnValue();
});
useDocuments(CUSTOMERS, VISITS);
// Runs after the hook that configures the test module, because the first `inject` fixes that
// configuration. The returned promise holds each test back until the database is open and all
// kinds are loaded.
beforeEach(() => {
  TestBed.inject(ConfigParametersService).setSimulator();
  const storage = TestBed.inject(ConfigLocalStorageService);
  vi.spyOn(storage, 'getLoadingCodeMode').mockReturnValue('localLazyLoad');
  return Promise.all([openDatabase(), loadAllKinds()]);
});

/** A form on the page, with a button that saves it. */
class ShownForm extends TestPage {
  /**
   * A given `entryData` replaces the default built from `formData`, which is then not used at all.
   * The example of the scanned code relies on this: its entry brings form data of its own.
   */
  constructor(
    formData: EntryData['formData'],
    elements: object[],
    values: object = {},
    entryData: EntryData = { formData },
  ) {
    super();
    const pageData = { currentRoute: 'visit', entryData, flowData: {} };
    const button = piece('SubmitButton', { id: 'button', text: 'Save', actionList });
    this.show('Form', { elements: [...elements, button], ...values }, { pageData });
  }

  /**
   * Waits for the question to be there and enabled, then looks the field up again. Setting `value`
   * from code raises no event, so the input event is what tells Angular about the answer.
   */
  async type(key: string, value: string): Promise<void> {
    await vi.waitFor(() => {
      this.check();
      expect(this.find<HTMLInputElement>(`#${key}`).disabled).toBe(false);
    });
    const field = this.find<HTMLInputElement>(`#${key}`);
    field.value = value;
    field.dispatchEvent(new InputEvent('input'));
    this.check();
  }

  /**
   * Only starts the run and returns before anything is stored.
   */
  press(): void {
    this.find('button').click();
  }
}

/**
 * With a rest of 0 ms the form's own save starts almost at once instead of after the default of
 * 2000 ms.
 */
const savesByItself = { executeActionsOnValueChange: true, valueChangeDebouceTime: 0, actionList };

/**
 * Compares only the columns that are given, but the number and order of rows must match. With no
 * documents the first check passes at once on an empty table, so it is the pause and the count
 * after it that show that nothing was written.
 */
async function stored(...documents: object[]): Promise<void> {
  await vi.waitFor(async () => expect(await read('visit')).toMatchObject(documents));
  // A second one would come a little later.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await read('visit')).toHaveLength(documents.length);
}

describe('a document in two forms', () => {
  // The rest of 5000 ms is longer than the test waits, so the rows can only come from leaving.
  // Both forms began with remark "a" and code "A"; if each wrote all its answers, the second would
  // put the old "a" back over "b".
  it('keeps what was typed into both when the page is left at once', async () => {
    const baseDocument = await create('visit', { remark: 'a', code: 'A' });
    const forms = [0, 1].map(
      () =>
        new ShownForm({ formType: 'edit', baseDocument }, [text('remark'), text('code')], {
          ...savesByItself,
          valueChangeDebouceTime: 5000,
        }),
    );
    await forms[0].type('remark', 'b');
    await forms[1].type('code', 'B');
    forms.forEach((form) => form.leave());
    await stored({ remark: 'b', code: 'B' });
  });

  it('keeps what others store between two saves of a form', async () => {
    const baseDocument = await create('visit', { remark: 'a', code: 'A' });
    const form = new ShownForm({ formType: 'edit', baseDocument }, [text('remark'), text('code')]);
    await form.type('remark', 'b');
    form.press();
    await stored({ remark: 'b' });
    // Plain SQL goes past the form, which still holds code "A". Its next save must write the
    // remark alone, or "C" would be lost.
    await (await platform.databases.open('project')).run("UPDATE visit SET code = 'C'");
    await form.type('remark', 'c');
    form.press();
    await stored({ remark: 'c', code: 'C' });
  });
});

it('writes nothing while a form that saves by itself is only looked at', async () => {
  // Subscribes before the form exists, so that its first run cannot be missed. Awaiting the event
  // proves that the action did run, and that the unchanged row is not just a save still to come.
  const saved = firstValueFrom(
    TestBed.inject(TransferService).dynamicEvents.pipe(filter(({ type }) => type === 'SubmitForm')),
  );
  const baseDocument = await create('visit', { remark: 'a', xxx_last_update: 5 });
  const elements = [text('remark'), text('code')];
  const form = new ShownForm({ formType: 'edit', baseDocument }, elements, savesByItself);
  await saved;
  await stored({ remark: 'a', xxx_last_update: 5 });
  await form.type('code', 'A');
  // A precision of -2 allows a difference of less than 50, here seconds, so the time of the change
  // counts as now. The 5 kept above shows that the mere look did not touch the row.
  await stored({ remark: 'a', code: 'A', xxx_last_update: expect.closeTo(Date.now() / 1000, -2) });
});

// The cases follow `isUnanswered`: a default alone is no answer, as nobody has touched the form,
// while a scanned code was brought along and counts as one. A form without questions has nothing
// to wait for, so it stores its empty row.
it.each<{ what: string; elements: object[]; entry?: EntryData; documents: object[] }>([
  { what: 'a question without an answer', elements: [text('remark')], documents: [] },
  {
    what: 'a question that begins with an answer',
    elements: [text('code', { defaultValue: '"default"' })],
    documents: [],
  },
  { what: 'no question', elements: [], documents: [{ remark: null }] },
  {
    what: 'a scanned code',
    elements: [piece('BarcodeQuestion', { id: 'code-id', key: 'code' })],
    entry: {
      formData: { formType: 'new', formFieldKeyToUpdate: 'code' },
      barcodeData: { text: '4006381333931', format: 'EAN_13' },
    },
    documents: [{ code: '4006381333931' }],
  },
])('a form that saves by itself and opens with $what stores $documents', async (example) => {
  const { elements, entry, documents } = example;
  const runs: unknown[] = [];
  TestBed.inject(ActionService).runs.subscribe((run) => runs.push(run));
  const form = new ShownForm({ formType: 'new' }, elements, savesByItself, entry);
  // At least one run has to be seen first; otherwise an empty table could simply mean that the
  // form had not begun to save.
  await vi.waitFor(() => {
    form.check();
    expect(runs).not.toEqual([]);
  });
  await stored(...documents);
});

/**
 * Passing through JSON loses object identity and `undefined` properties, as happens to entry data
 * that is kept as text.
 */
const restart = <Value>(value: Value) => JSON.parse(JSON.stringify(value)) as Value;

it.each([
  { pause: 'another page opened', carryOn: <Value>(value: Value) => value },
  { pause: 'the application started anew', carryOn: restart },
])('keeps what was typed before $pause, and what others stored meanwhile', async ({ carryOn }) => {
  const formUpdates = TestBed.inject(TransferService).dynamicEventsFormUpdate;
  const ada = await create('customer', { name: 'Ada' });
  const bob = await create('customer', { name: 'Bob', api_id: 57 });
  const baseDocument = await create('visit', { client: -1, client_localDB: ada.xxx_id, code: 'A' });
  const elements = [text('remark'), text('code'), text('client_localDB')];
  const form = new ShownForm({ formType: 'edit', baseDocument }, elements);
  await form.type('remark', 'b');
  await form.type('client_localDB', String(bob.xxx_id));
  const { formData, form: group } = (await firstValueFrom(formUpdates)).data;
  form.leave();
  // The time given is in the year 2033, which marks the row as changed after the form was opened.
  await (
    await platform.databases.open('project')
  ).run("UPDATE visit SET code = 'C', xxx_last_update = 2000000000");
  // The base document in `formData` still says remark "a" and code "A", so the next form can tell
  // what was typed from what was only shown.
  const entry = carryOn({ ...formData, inProgressFormValue: group.value });
  const next = new ShownForm(entry, elements);
  await next.type('remark', 'c');
  next.press();
  // Code "C" survives because nobody typed a code. No question asks for `client`: the 57 is Bob's
  // `api_id`, found through the local key that was typed.
  await stored({ remark: 'c', code: 'C', client: 57, client_localDB: -2 });
});

// `null` leaves the field alone, so its default fills the empty column. The empty text is typed,
// and is an answer that the default must not replace.
it.each([
  { typed: null, code: 'default' },
  { typed: '', code: '' },
])('stores the default of an empty field unless it is emptied: $code', async ({ typed, code }) => {
  const baseDocument = await create('visit', { remark: 'a' });
  const form = new ShownForm({ formType: 'edit', baseDocument }, [
    text('remark'),
    text('code', { defaultValue: '"default"' }),
  ]);
  await form.type('remark', 'b');
  // Compared with `null` because the empty text is falsy, too, and has to be typed.
  if (typed !== null) {
    await form.type('code', typed);
  }
  form.press();
  await stored({ remark: 'b', code });
});

describe('a new document', () => {
  const isNew = { formType: 'new' } as const;

  // "first" presses while the form's own save may still be on its way, "last" only after it has
  // stored the row. In both turns the two ways of saving must agree on one row, and later changes
  // must go into it.
  it.each(['first', 'last'])(
    'is one when its form saves by itself and the user presses "Save" %s',
    async (turn) => {
      const form = new ShownForm(isNew, [text('remark'), text('code')], savesByItself);
      await form.type('remark', 'a');
      if (turn === 'last') {
        await stored({ remark: 'a' });
      }
      form.press();
      await form.type('code', 'A');
      await stored({ remark: 'a', code: 'A' });
      await form.type('remark', 'b');
      form.press();
      await stored({ remark: 'b', code: 'A' });
    },
  );

  // The original keeps remark "a". Pressing after the form has saved by itself must update the
  // duplicate, not add a third row.
  it('that duplicates another one is one, too', async () => {
    const baseDocument = await create('visit', { remark: 'a' });
    const duplicate = { formType: 'duplicate', baseDocument } as const;
    const form = new ShownForm(duplicate, [text('remark')], savesByItself);
    await form.type('remark', 'b');
    await stored({ remark: 'a' }, { remark: 'b' });
    form.press();
    await stored({ remark: 'a' }, { remark: 'b' });
  });

  // Without saving by itself, the form stays one for new documents after a save: the second press
  // adds a row with "b" and leaves "a" as it is.
  it('is another one at each "Save" of an ordinary form', async () => {
    const form = new ShownForm(isNew, [text('remark')]);
    await form.type('remark', 'a');
    form.press();
    await stored({ remark: 'a' });
    await form.type('remark', 'b');
    form.press();
    await stored({ remark: 'a' }, { remark: 'b' } as Partial<StoredDocument>);
  });
});
