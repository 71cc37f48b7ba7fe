/*
 * Registers the known project as a config helper, with a definition but no component.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { KnownProject } from './known-project.definition';

@NgModule({ providers: [provideConfigHelper('KnownProject', KnownProject)] })
export class KnownProjectModule {}
