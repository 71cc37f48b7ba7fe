/*
 * Registers Form as a block element of the category form. Its definition is available from the
 * start, while the component is fetched by a dynamic import when this kind is loaded.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { Form } from './form.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Form',
      className: 'Form',
      definition: Form,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/form-elements').then((kinds) => kinds.FormComponent),
      ),
      elementType: 'block',
      elementCategory: 'form',
    }),
  ],
})
export class BasicFormModule {}
