import { NgModule } from '@angular/core';
import { COMMON_MODULES, PIPES } from './shared-declarations';

/** What most templates use, in one import. */
@NgModule({ imports: [COMMON_MODULES, PIPES], exports: [COMMON_MODULES, PIPES] })
export class SharedModule {}
