import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { BarcodeQuestionDefinition } from './barcode-question.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'BarcodeQuestion',
      className: 'BarcodeQuestionDefinition',
      definition: BarcodeQuestionDefinition,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/media-elements').then(
          (kinds) => kinds.FormBarcodeComponent,
        ),
      ),
      elementType: 'question',
      elementCategory: 'question',
    }),
  ],
})
export class FormBarcodeModule {}
