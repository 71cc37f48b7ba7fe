import { NgModule } from '@angular/core';
import { ALL_ACTIONS } from '#lib/elements/framework/registries';
import { Link } from './link.action';

@NgModule({
  providers: [
    {
      provide: ALL_ACTIONS,
      multi: true,
      useValue: { name: 'Link', className: 'Link', action: Link },
    },
  ],
})
export class LinkModule {}
