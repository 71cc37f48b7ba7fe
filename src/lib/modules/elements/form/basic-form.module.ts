import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { FormComponent } from './form.component';
import { Form } from './form.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Form',
      className: 'Form',
      definition: Form,
      component: FormComponent,
      elementType: 'block',
      elementCategory: 'form',
    }),
  ],
})
export class BasicFormModule {}
