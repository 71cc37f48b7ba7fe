import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { InTurnDirective } from '#lib/elements/framework/host/in-turn.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import { CollectionContainerCommonComponent } from './collection-container.component.common';

/** A strip of copies that scrolls in its direction. */
@Component({
  selector: 'app-collection-container-cmp',
  imports: [AsyncPipe, ElementsDirective, InTurnDirective, OrderByPipe],
  templateUrl: './collection-container.component.phone.html',
  styleUrl: './collection-container.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CollectionContainerComponent extends CollectionContainerCommonComponent {}
