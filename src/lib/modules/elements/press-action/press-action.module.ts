/*
 * Registers the PressAction definition as a config helper under the name 'PressAction'.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { PressAction } from './press-action.definition';

@NgModule({ providers: [provideConfigHelper('PressAction', PressAction)] })
export class PressActionModule {}
