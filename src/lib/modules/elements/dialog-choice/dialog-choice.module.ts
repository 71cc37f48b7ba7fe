import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/registries/provide-kind';
import { DialogChoice } from './dialog-choice.definition';

@NgModule({ providers: [provideConfigHelper('DialogChoice', DialogChoice)] })
export class DialogChoiceModule {}
