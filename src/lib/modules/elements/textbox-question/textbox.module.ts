/*
 * Registers the text question with its definition and a component that is loaded on demand.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { TextboxQuestion } from './textbox-question.definition';

/**
 * The import sits inside a function, so the code of the component is fetched only once that
 * function is called. A static import would pull it into this module's bundle.
 */
@NgModule({
  providers: [
    provideElement({
      name: 'TextboxQuestion',
      className: 'TextboxQuestion',
      definition: TextboxQuestion,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/form-elements').then((kinds) => kinds.TextBoxComponent),
      ),
      canWait: true,
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class TextboxModule {}
