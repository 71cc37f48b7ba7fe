/*
 * Registers the picture as a block element under the name 'Picture'. Its definition is there at
 * once, while the component is imported only when the function given to KindComponent is called.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { PictureDefinition } from './picture.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Picture',
      className: 'PictureDefinition',
      definition: PictureDefinition,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then((kinds) => kinds.PictureComponent),
      ),
      canWait: true,
      elementType: 'block',
      elementCategory: 'media',
    }),
  ],
})
export class PictureModule {}
