import { NgModule } from '@angular/core';
import { ACTION_MODULES, CONFIG_HELPERS_MODULES } from './action-modules';

/** Brings the kinds of actions in. */
@NgModule({ imports: [ACTION_MODULES, CONFIG_HELPERS_MODULES] })
export class ActionModule {}
