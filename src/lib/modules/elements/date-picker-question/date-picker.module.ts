/*
 * Registers the date question under its name, with its definition and a component that is fetched
 * by a dynamic import.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { DatePickerQuestion } from './date-picker-question.definition';

/**
 * The component is named only inside the callback; a static import would load its code together
 * with this module.
 */
@NgModule({
  providers: [
    provideElement({
      name: 'DatePickerQuestion',
      className: 'DatePickerQuestion',
      definition: DatePickerQuestion,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/question-elements').then(
          (kinds) => kinds.DatePickerComponent,
        ),
      ),
      canWait: true,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class DatePickerModule {}
