/*
 * Provides the `SubText` definition under the name "SubText" to whichever injector takes this
 * module.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { SubText } from './sub-text.definition';

@NgModule({ providers: [provideConfigHelper('SubText', SubText)] })
export class SubTextModule {}
