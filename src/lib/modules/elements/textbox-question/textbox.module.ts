import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { TextBoxComponent } from './text-box.component';
import { TextboxQuestion } from './textbox-question.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'TextboxQuestion',
      className: 'TextboxQuestion',
      definition: TextboxQuestion,
      component: TextBoxComponent,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class TextboxModule {}
