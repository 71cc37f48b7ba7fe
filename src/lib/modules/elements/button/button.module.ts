import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { SubmitButtonComponent } from '#lib/elements/submit-button/submit-button.component';
import { SubmitButton } from '#lib/elements/submit-button/submit-button.definition';
import { ButtonComponent } from './button.component';
import { Button } from './button.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Button',
      className: 'Button',
      definition: Button,
      component: ButtonComponent,
      elementType: 'block',
      elementCategory: 'basic',
    }),
    provideElement({
      name: 'SubmitButton',
      className: 'SubmitButton',
      definition: SubmitButton,
      component: SubmitButtonComponent,
      elementType: 'block',
      elementCategory: 'basic',
    }),
  ],
})
export class ButtonModule {}
