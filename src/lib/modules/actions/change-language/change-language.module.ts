/*
 * Registers the ChangeLanguage class as the action of that name for an application that imports
 * the module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { ChangeLanguage } from './change-language.action';

@NgModule({ providers: [provideAction('ChangeLanguage', ChangeLanguage)] })
export class ChangeLanguageModule {}
