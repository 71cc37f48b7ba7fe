/*
 * Registers the dialog choice definition as a config helper under the same name that its className
 * returns.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { DialogChoice } from './dialog-choice.definition';

@NgModule({ providers: [provideConfigHelper('DialogChoice', DialogChoice)] })
export class DialogChoiceModule {}
