import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { TableDefinition } from './table.definition';

/** Only a browser has tables: a phone can't open a page that holds one. */
@NgModule({
  providers: [
    provideElement({
      name: 'Table',
      className: 'TableDefinition',
      definition: TableDefinition,
      component: new KindComponent(() =>
        import('./table.component').then((kinds) => kinds.TableComponent),
      ),
      elementType: 'block',
      elementCategory: 'table',
    }),
  ],
})
export class TableModule {}
