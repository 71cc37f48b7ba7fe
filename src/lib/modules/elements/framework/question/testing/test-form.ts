/*
 * Shows a form on a test page and hands back its form group, which arrives only as an event of the
 * transfer service.
 */
import { TestBed } from '@angular/core/testing';
import type { FormGroup } from '@angular/forms';
import type { EntryData } from '#lib/config-forms/definitions/context';
import type { DocumentRecord } from '#lib/documents/document-types';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import type { TestPage } from '#lib/elements/framework/testing/test-page';

/** Opens a form on the page: a new one, or one that edits the document. */
export function openForm(page: TestPage, elements: object[], document?: DocumentRecord): FormGroup {
  let form!: FormGroup;
  // Listens before the page is shown, so that `form` is set by the time `show` returns. The last
  // event before the unsubscribe wins.
  const updates = TestBed.inject(TransferService).dynamicEventsFormUpdate.subscribe(
    ({ data }) => (form = data.form),
  );
  const formData = { formType: document ? 'edit' : 'new', baseDocument: document };
  const pageData = { currentRoute: 'visit', entryData: { formData } as EntryData, flowData: {} };
  page.show('Form', { elements }, { pageData });
  updates.unsubscribe();
  return form;
}
