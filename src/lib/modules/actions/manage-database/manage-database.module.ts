import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { ManageDatabase } from './manage-database.action';

@NgModule({ providers: [provideAction('ManageDatabase', ManageDatabase)] })
export class ManageDatabaseModule {}
