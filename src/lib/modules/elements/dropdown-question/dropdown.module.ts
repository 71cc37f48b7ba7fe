/*
 * Registers the drop-down question under the same class name that its definition returns from
 * className, together with the modules of its two nested config pieces. The definition is imported
 * statically, while the component sits behind a dynamic import, so its code arrives only when this
 * kind is loaded.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { DDDatabaseConfigModule } from './dd-database-config.module';
import { DDStaticOptionModule } from './dd-static-option.module';
import { DropdownQuestionDefinition } from './dropdown-question.definition';

@NgModule({
  imports: [DDStaticOptionModule, DDDatabaseConfigModule],
  providers: [
    provideElement({
      name: 'DropdownQuestion',
      className: 'DropdownQuestionDefinition',
      definition: DropdownQuestionDefinition,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/question-elements').then(
          (kinds) => kinds.DropDownComponent,
        ),
      ),
      canWait: true,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class DropdownModule {}
