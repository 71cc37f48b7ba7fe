import { NgModule } from '@angular/core';
import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { fetchSqlStatements } from '#lib/storage/database/sql-statements';
import { platform } from '#platform';
import { ManageDatabase } from './manage-database.action';

/** The engine of the database takes longest to arrive, so it is on its way with the SQL. */
const ENGINE = new ClassOnDemand(async () => {
  platform.databases.prepare();
  return (await fetchSqlStatements()).PureSQLService;
});

@NgModule({ providers: [provideAction('ManageDatabase', ManageDatabase, ENGINE)] })
export class ManageDatabaseModule {}
