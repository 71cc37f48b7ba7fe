/*
 * Registers the definition of a drop-down's table settings as a config helper under its class
 * name.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { DDDatabaseConfig } from './dd-database-config.definition';

@NgModule({ providers: [provideConfigHelper('DDDatabaseConfig', DDDatabaseConfig)] })
export class DDDatabaseConfigModule {}
