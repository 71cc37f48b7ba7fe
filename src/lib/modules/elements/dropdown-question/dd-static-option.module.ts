/*
 * Registers the definition of a drop-down's fixed option as a config helper under its class name.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { DDStaticOption } from './dd-static-option.definition';

@NgModule({ providers: [provideConfigHelper('DDStaticOption', DDStaticOption)] })
export class DDStaticOptionModule {}
