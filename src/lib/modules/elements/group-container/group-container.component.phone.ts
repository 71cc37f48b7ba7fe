/*
 * Shows a group container on a phone. The class adds nothing to its base, so the handling of
 * `scroll` and of the elements' order is to be sought in the template and the imports it uses.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { GroupContainer } from './group-container.definition';

@Component({
  selector: 'app-group-container-cmp',
  imports: [ElementsDirective, NgTemplateOutlet, OrderByPipe],
  templateUrl: './group-container.component.phone.html',
  styleUrl: './group-container.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GroupContainerComponent extends BlockAbstract<GroupContainer> {}
