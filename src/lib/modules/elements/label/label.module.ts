/*
 * Registers the label as a basic block under the name `Label`, with its definition and its
 * component. The component is imported through `#variant`, so this one module does for the web and
 * the phone class, which are both called `LabelComponent`.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { SubTextModule } from '#lib/elements/sub-text/sub-text.module';
import { LabelComponent } from '#variant/elements/label/label.component';
import { LabelDefinition } from './label.definition';

/**
 * `className` has to equal what the getter of the same name in `LabelDefinition` returns.
 */
@NgModule({
  imports: [SubTextModule],
  providers: [
    provideElement({
      name: 'Label',
      className: 'LabelDefinition',
      definition: LabelDefinition,
      component: KindComponent.atHand(LabelComponent),
      canWait: true,
      elementType: 'block',
      elementCategory: 'basic',
    }),
  ],
})
export class LabelModule {}
