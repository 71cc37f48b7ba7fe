import { NgModule } from '@angular/core';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { COMMON_MODULES, PIPES } from './shared-declarations';

/** What most templates use, in one import. */
@NgModule({
  imports: [COMMON_MODULES, PIPES, ElementConfigNameDirective],
  exports: [COMMON_MODULES, PIPES, ElementConfigNameDirective],
})
export class SharedModule {}
