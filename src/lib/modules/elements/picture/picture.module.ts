import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { PictureComponent } from '#variant/elements/picture/picture.component';
import { PictureDefinition } from './picture.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Picture',
      className: 'PictureDefinition',
      definition: PictureDefinition,
      component: PictureComponent,
      elementType: 'block',
      elementCategory: 'media',
    }),
  ],
})
export class PictureModule {}
