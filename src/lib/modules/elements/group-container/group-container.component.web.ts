/*
 * Shows a group container on the web, under the same selector and class name as on the phone. It
 * imports the designer's place directive instead of the template outlet, and takes its styles from
 * a sheet in the framework folder.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { GroupContainer } from './group-container.definition';

@Component({
  selector: 'app-group-container-cmp',
  imports: [ElementsDirective, PlaceDirective, OrderByPipe],
  templateUrl: './group-container.component.web.html',
  styleUrl: '../framework/container.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GroupContainerComponent extends BlockAbstract<GroupContainer> {}
