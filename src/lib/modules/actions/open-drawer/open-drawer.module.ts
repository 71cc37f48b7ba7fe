/*
 * Sets the component on the action class as the module loads, before a drawer can open, and
 * registers the action.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { DrawerPageComponent } from './drawer-page.component';
import { OpenDrawer } from './open-drawer.action';

OpenDrawer.pageComponent = DrawerPageComponent;

@NgModule({ providers: [provideAction('OpenDrawer', OpenDrawer)] })
export class OpenDrawerModule {}
