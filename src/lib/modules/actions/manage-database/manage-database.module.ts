import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { ManageDatabase } from './manage-database.action';

@NgModule({ providers: [provideAction('ManageDatabase', ManageDatabase)] })
export class ManageDatabaseModule {}
