import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/registries/kind-component';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { SubTextModule } from '#lib/elements/sub-text/sub-text.module';
import { LabelDefinition } from './label.definition';

@NgModule({
  imports: [SubTextModule],
  providers: [
    provideElement({
      name: 'Label',
      className: 'LabelDefinition',
      definition: LabelDefinition,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then((kinds) => kinds.LabelComponent),
      ),
      elementType: 'block',
      elementCategory: 'basic',
    }),
  ],
})
export class LabelModule {}
