import { NgModule } from '@angular/core';
import { FilterModule } from '#lib/actions/helpers/filter/filter.module';
import { SortModule } from '#lib/actions/helpers/sort/sort.module';
import { PressActionModule } from '#lib/elements/press-action/press-action.module';

/** The pieces that every kind of list carries. */
@NgModule({ imports: [PressActionModule, FilterModule, SortModule] })
export class ListCommonModule {}
