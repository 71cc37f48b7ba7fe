import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { StorageFieldModule } from '#lib/actions/helpers/storage-field/storage-field.module';
import { SubmitForm } from './submit-form.action';

@NgModule({
  imports: [StorageFieldModule],
  providers: [provideAction('SubmitForm', SubmitForm)],
})
export class SubmitFormModule {}
