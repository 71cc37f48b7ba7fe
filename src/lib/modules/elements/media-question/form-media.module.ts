/*
 * Registers the media question, tying its definition to its component. The import sits inside a
 * function, so the file with the media, barcode and video components is loaded only once that
 * function is called.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { MediaQuestion } from './media-question.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'MediaQuestion',
      className: 'MediaQuestion',
      definition: MediaQuestion,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/media-elements').then((kinds) => kinds.FormMediaComponent),
      ),
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class FormMediaModule {}
