/*
 * Registers DialogAction under the key 'DialogAction'; the module class itself has the shorter
 * name DialogModule.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { DialogAction } from './dialog-action.action';

@NgModule({ providers: [provideAction('DialogAction', DialogAction)] })
export class DialogModule {}
