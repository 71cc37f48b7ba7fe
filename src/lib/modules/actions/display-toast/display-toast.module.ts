/*
 * Registers DisplayToast under the key 'DisplayToast' through the providers of an Angular module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { DisplayToast } from './display-toast.action';

@NgModule({ providers: [provideAction('DisplayToast', DisplayToast)] })
export class DisplayToastModule {}
