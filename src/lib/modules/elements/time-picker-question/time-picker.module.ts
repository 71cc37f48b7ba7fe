/*
 * Registers the time question with its definition and a component that is loaded on demand.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { TimePickerDefinition } from './time-picker.definition';

/**
 * The two names differ: a page asks for `TimePickerQuestion`, while `className` is what the getter
 * of the definition returns.
 */
@NgModule({
  providers: [
    provideElement({
      name: 'TimePickerQuestion',
      className: 'TimePickerDefinition',
      definition: TimePickerDefinition,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/question-elements').then(
          (kinds) => kinds.TimePickerComponent,
        ),
      ),
      canWait: true,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class TimePickerModule {}
