/*
 * Registers the collection question under the name that its definition returns as className. Its
 * component comes from the bundle of question elements by a dynamic import, which runs only when
 * the function given to KindComponent is called.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { Collection } from './collection.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'Collection',
      className: 'Collection',
      definition: Collection,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/question-elements').then(
          (kinds) => kinds.CollectionComponent,
        ),
      ),
      // The designer places it like a block; the piece itself is a question.
      elementType: 'block',
      elementCategory: 'collection',
    }),
  ],
})
export class BasicCollectionrModule {}
