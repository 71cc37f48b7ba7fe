/*
 * Registers the text field as a question rather than a block, which is the distinction by which
 * the element host chooses the question host to show it. Its component comes from the form
 * elements, imported on demand.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { LabelAndTextQuestion } from './label-and-text-question.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'LabelAndTextQuestion',
      className: 'LabelAndTextQuestion',
      definition: LabelAndTextQuestion,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/form-elements').then(
          (kinds) => kinds.LabelAndTextComponent,
        ),
      ),
      canWait: true,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class LabelAndTextModule {}
