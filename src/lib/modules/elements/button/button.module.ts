import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { SubmitButton } from '#lib/elements/submit-button/submit-button.definition';
import { ButtonComponent } from './button.component';
import { Button } from './button.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Button',
      className: 'Button',
      definition: Button,
      component: KindComponent.atHand(ButtonComponent),
      canWait: true,
      elementType: 'block',
      elementCategory: 'basic',
    }),
    provideElement({
      name: 'SubmitButton',
      className: 'SubmitButton',
      definition: SubmitButton,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/form-elements').then(
          (kinds) => kinds.SubmitButtonComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'basic',
    }),
  ],
})
export class ButtonModule {}
