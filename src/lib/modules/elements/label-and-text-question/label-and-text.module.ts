import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { LabelAndTextQuestion } from './label-and-text-question.definition';
import { LabelAndTextComponent } from './label-and-text.component';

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
