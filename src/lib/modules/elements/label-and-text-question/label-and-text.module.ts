import { NgModule } from '@angular/core';
import { provideElement } from '#lib/elements/framework/provide-element';
import { LabelAndTextComponent } from './label-and-text.component';
import { LabelAndTextQuestion } from './label-and-text-question.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'LabelAndTextQuestion',
      className: 'LabelAndTextQuestion',
      definition: LabelAndTextQuestion,
      component: LabelAndTextComponent,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class LabelAndTextModule {}
