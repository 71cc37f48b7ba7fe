/*
 * Registers the SubmitForm action under its name together with the submission code that it loads
 * on demand, and imports the module for storage fields.
 */
import { NgModule } from '@angular/core';
import { StorageFieldModule } from '#lib/actions/helpers/storage-field/storage-field.module';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { SUBMISSION } from './submission-on-demand';
import { SubmitForm } from './submit-form.action';

@NgModule({
  imports: [StorageFieldModule],
  providers: [provideAction('SubmitForm', SubmitForm, SUBMISSION)],
})
export class SubmitFormModule {}
