/*
 * Registers CloseDrawer under the key 'CloseDrawer' through the providers of an Angular module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { CloseDrawer } from './close-drawer.action';

@NgModule({ providers: [provideAction('CloseDrawer', CloseDrawer)] })
export class CloseDrawerModule {}
