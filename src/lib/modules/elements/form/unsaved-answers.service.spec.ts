/*
 * Checks when leaving a page makes the application ask about answers that would be lost. `open`
 * shows a form on a page whose configuration stores visits, and `isAskedOnLeaving` tries to leave
 * and tells whether a dialog was opened. Between the two, each test changes the form or the store:
 * by typing, by saving past the form, or by events that actions send. The dialog and the
 * navigation do nothing here, so a test may try to leave more than once.
 */
import { TestBed } from '@angular/core/testing';
import { EMPTY, firstValueFrom } from 'rxjs';
import {
  create,
  CUSTOMERS,
  openDatabase,
  useDocuments,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { ActionService } from '#lib/actions/framework/action.service';
import { ElementModule } from '#lib/base/element.module';
import type { EntryData } from '#lib/config-forms/definitions/context';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import {
  storedPage,
  storedPiece,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { ConfigVersion } from '#lib/documents/config-document';
import type { StoredDocument } from '#lib/documents/document-types';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { loadAllKinds, TestPage } from '#lib/elements/framework/testing/test-page';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';

beforeEach(() => TestBed.configureTestingModule({ imports: [ElementModule] }));
useDocuments(CUSTOMERS, VISITS);
beforeEach(() => Promise.all([openDatabase(), loadAllKinds()]));

type Save = (store: UpdateStoreService, visit: StoredDocument) => object;
/**
 * The code is typed as text. A column that gives back the number 7 still holds this answer, since
 * `holdsAnswers` also compares the stored value as text.
 */
const typed = { remark: 'late', code: '7' };

// Nobody is asked when the form's own document holds every answer. For a form that edits, this is
// the visit it was opened with; for a new one, a document created since it opened.
it.each<{ name: string; formType?: 'new' | 'edit'; save: Save; isAsked: boolean }>([
  {
    name: 'the document with every answer',
    save: (store, visit) => store.updateDocument({ ...visit, ...typed }),
    isAsked: false,
  },
  {
    name: 'the change',
    save: (store, visit) => store.changeDocument(visit, { ...visit, ...typed }),
    isAsked: false,
  },
  {
    name: 'only a part',
    // The row keeps code 5 while the form says "7", so one answer would be lost.
    save: (store, visit) => store.updateDocument({ ...visit, remark: 'late' }),
    isAsked: true,
  },
  {
    name: 'the same in another document',
    // Equal answers in another row do not help: the visit being edited still lacks them.
    save: (store) => store.createDocument('visit', typed),
    isAsked: true,
  },
  {
    name: 'a new document',
    formType: 'new',
    save: (store) => store.createDocument('visit', typed),
    isAsked: false,
  },
  {
    name: 'the same in an older document',
    formType: 'new',
    // This visit existed before the form was opened, so it cannot be the new document, although it
    // now says the same.
    save: (store, visit) => store.updateDocument({ ...visit, ...typed }),
    isAsked: true,
  },
])('when an expression has stored $name, the user is asked: $isAsked', async (example) => {
  const { formType = 'edit', save, isAsked } = example;
  const elements = Object.keys(typed).map((key) =>
    storedPiece('LabelAndTextQuestion', `${key}-id`, { key }),
  );
  // Created before the form opens in every case, which makes it the older document for the new
  // forms.
  const visit = await create('visit', { remark: 'soon', code: 5 });
  const page = await open(elements, { formType, baseDocument: formType === 'edit' ? visit : {} });
  for (const [key, value] of Object.entries(typed)) {
    const field = page.find<HTMLInputElement>(`#${key}`);
    field.value = value;
    field.dispatchEvent(new InputEvent('input'));
  }
  page.check();
  // The store gives an observable, and subscribing to it is what starts the save. The answers must
  // be stored before the attempt to leave.
  await firstValueFrom(save(TestBed.inject(UpdateStoreService), visit) as never);
  expect(isAskedOnLeaving()).toBe(isAsked);
});

// None of these changes is typed into a field, yet each alters what the form holds and has to
// count as unsaved.
it.each<{ change: string; make: (page: TestPage) => void }>([
  { change: 'a removed row', make: (page) => page.find('.app-remove').click() },
  { change: 'a new row', make: (page) => page.find('app-collection-cmp > button').click() },
  {
    change: 'a choice that another form has stored',
    make: () => {
      // The form id equals the `reloadFormId` of the dropdown below, which makes it take over the
      // submitted customer as its choice.
      const document = { xxx_id: 7, xxx_table: 'customer' };
      const data = { formId: 'customers', formData: {}, document };
      TestBed.inject(TransferService).sendDynamicEvent({ type: 'SubmitForm', data } as never);
    },
  },
  {
    change: 'a value that an action has given',
    make: () => {
      const data = { formId: 'Form-1', fieldKey: 'remark', value: 'scanned' };
      TestBed.inject(TransferService).sendDynamicEvent({ type: 'ForceFormFieldValue', data });
    },
  },
])('the user is asked for $change alone', async ({ make }) => {
  const elements = [
    storedPiece('LabelAndTextQuestion', 'remark-id', { key: 'remark' }),
    storedPiece('Collection', 'rows-id', {
      key: 'rows',
      elements: [storedPiece('TextboxQuestion', 'name-id', { key: 'name' })],
      addButton: true,
      removeButton: true,
    }),
    storedPiece('DropdownQuestion', 'customer-id', {
      key: 'customer',
      reloadFormId: 'customers',
      reloadFormIdSetDocId: true,
      databaseOptions: storedPiece('DDDatabaseConfig', 'source', {
        database: 'customer',
        labelField: 'name',
        valueFieldType: 'LocalKey',
      }),
    }),
  ];
  const baseDocument = { xxx_id: 1, xxx_table: 'visit', rows: [{ name: 'Roof' }] };
  const page = await open(elements, { formType: 'edit', baseDocument });
  // The form listens to actions a moment later.
  await new Promise((resolve) => setTimeout(resolve, 10));
  // The form is unchanged so far and nobody may be asked. Only this makes the later question prove
  // something about the change.
  expect(isAskedOnLeaving()).toBe(false);
  make(page);
  expect(isAskedOnLeaving()).toBe(true);
});

// The action list runs after changes but stores nothing, so it does not save the typed remark.
// With a submit button the remark could still be stored and would be lost; with an ordinary button
// the form only looks for something.
it.each([
  { form: 'computes after each change', button: 'SubmitButton', isAsked: true },
  { form: 'only searches', button: 'Button', isAsked: false },
])('when a form $form, the user is asked: $isAsked', async ({ button, isAsked }) => {
  const actions = [storedPiece('GenerateDynamicData', 'data', { evalValue: '1' })];
  const page = await open(
    [
      storedPiece('LabelAndTextQuestion', 'remark-id', { key: 'remark' }),
      storedPiece(button, 'button'),
    ],
    { formType: 'new' },
    {
      executeActionsOnValueChange: true,
      actionList: storedPiece('ActionList', 'list', { actions }),
    },
  );
  page.find<HTMLInputElement>('#remark').value = 'late';
  page.find('#remark').dispatchEvent(new InputEvent('input'));
  expect(isAskedOnLeaving()).toBe(isAsked);
  // Takes the form off the page while its default rest of 2000 ms is still going on.
  page.leave();
});

// What a run of the submit button forces into the form belongs to the answers that this run knows,
// so nobody is asked. From another button, the same value is a change that still has to be saved.
it.each([
  { OriginElement: 'SubmittButton', isAsked: false },
  { OriginElement: 'button', isAsked: true },
])(
  'the user is asked for a value that a run of a $OriginElement gives: $isAsked',
  async (example) => {
    const { OriginElement, isAsked } = example;
    const remark = storedPiece('LabelAndTextQuestion', 'remark-id', { key: 'remark' });
    await open([remark], { formType: 'new' });
    const transferService = TestBed.inject(TransferService);
    const { formData } = (await firstValueFrom(transferService.dynamicEventsFormUpdate)).data;
    await new Promise((resolve) => setTimeout(resolve, 10));
    // The same object goes to the service and into the event. `TakenAnswers` finds a run by
    // identity, so a copy would count as a run it has never seen.
    const run = { OriginElement, formData };
    // Without actions the run stores nothing; it only has to have begun with this context.
    TestBed.inject(ActionService).executeActions([], run).subscribe();
    const data = { formId: 'Form-1', fieldKey: 'remark', value: 'computed', run };
    transferService.sendDynamicEvent({ type: 'ForceFormFieldValue', data });
    expect(isAskedOnLeaving()).toBe(isAsked);
  },
);

/** Opens a form on a page that stores visits. */
async function open(
  elements: object[],
  formData: EntryData['formData'],
  settings: object = {},
): Promise<TestPage> {
  // `storesDocuments` searches the configured page of the current route for such an action. It
  // need not be part of the form that is shown, but the route has to be "visit" in both places.
  const submission = storedPiece('SubmitForm', 'save', { type: 'storeDB', database: 'visit' });
  StaticConfig.config.configVersion = {
    configRaw: { pages: [storedPage('visit', { elements: [submission] })] },
  } as unknown as ConfigVersion;
  const pageData = { currentRoute: 'visit', entryData: { formData }, flowData: {} };
  const page = new TestPage();
  page.show('Form', { elements, ...settings }, { pageData });
  // Waits for the remark to be enabled, so every list of elements passed in needs a question with
  // the key "remark".
  await vi.waitFor(() => {
    page.check();
    expect(page.find<HTMLInputElement>('#remark').disabled).toBe(false);
  });
  return page;
}

function isAskedOnLeaving(): boolean {
  // Spying again on the same method gives back the existing spy with its earlier calls. Clearing
  // it lets each attempt to leave count from zero.
  const ask = vi.spyOn(TestBed.inject(OverlayService), 'open').mockClear();
  // `closed` ends without a value, as if the dialog went away with no choice made.
  ask.mockReturnValue({ closed: EMPTY } as never);
  TestBed.inject(UnsavedPageService)
    .leave(() => EMPTY)
    .subscribe();
  // Read right after subscribing, so the dialog has to be opened synchronously to be noticed.
  return ask.mock.calls.length > 0;
}
