import { TestBed } from '@angular/core/testing';
import { EMPTY, firstValueFrom } from 'rxjs';
import {
  create,
  CUSTOMERS,
  openDatabase,
  useDocuments,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { ElementModule } from '#lib/base/element.module';
import type { EntryData } from '#lib/config-forms/definitions/context';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { storedPage, storedPiece } from '#lib/config-management/tree/testing/test-configuration';
import type { ConfigVersion } from '#lib/documents/config-document';
import type { StoredDocument } from '#lib/documents/document-types';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { loadAllKinds, TestPage } from '#lib/elements/framework/testing/test-page';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';

beforeEach(() => TestBed.configureTestingModule({ imports: [ElementModule] }));
useDocuments(CUSTOMERS, VISITS);
beforeEach(() => Promise.all([openDatabase(), loadAllKinds()]));

type Save = (store: UpdateStoreService, visit: StoredDocument) => object;
const typed = { remark: 'late', code: '7' };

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
    save: (store, visit) => store.updateDocument({ ...visit, remark: 'late' }),
    isAsked: true,
  },
  {
    name: 'the same in another document',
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
    save: (store, visit) => store.updateDocument({ ...visit, ...typed }),
    isAsked: true,
  },
])('when an expression has stored $name, the user is asked: $isAsked', async (example) => {
  const { formType = 'edit', save, isAsked } = example;
  const elements = Object.keys(typed).map((key) =>
    storedPiece('LabelAndTextQuestion', `${key}-id`, { key }),
  );
  const submission = storedPiece('SubmitForm', 'save', { type: 'storeDB', database: 'visit' });
  StaticConfig.config.configVersion = {
    configRaw: { pages: [storedPage('visit', { elements: [submission] })] },
  } as unknown as ConfigVersion;
  const ask = vi.spyOn(TestBed.inject(OverlayService), 'open');
  ask.mockReturnValue({ closed: EMPTY } as never);
  const visit = await create('visit', { remark: 'soon', code: 5 });
  const baseDocument = formType === 'edit' ? visit : {};
  const entryData: EntryData = { formData: { formType, baseDocument } };
  const page = new TestPage();
  page.show('Form', { elements }, { pageData: { currentRoute: 'visit', entryData, flowData: {} } });

  await vi.waitFor(() => {
    page.check();
    expect(page.find<HTMLInputElement>('#remark').disabled).toBe(false);
  });
  for (const [key, value] of Object.entries(typed)) {
    const field = page.find<HTMLInputElement>(`#${key}`);
    field.value = value;
    field.dispatchEvent(new InputEvent('input'));
  }
  page.check();
  await firstValueFrom(save(TestBed.inject(UpdateStoreService), visit) as never);
  TestBed.inject(UnsavedPageService)
    .leave(() => EMPTY)
    .subscribe();
  expect(ask).toHaveBeenCalledTimes(Number(isAsked));
});
