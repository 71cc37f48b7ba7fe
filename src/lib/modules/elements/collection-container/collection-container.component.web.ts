import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { InTurnDirective } from '#lib/elements/framework/host/in-turn.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import { CollectionContainerCommonComponent } from './collection-container.component.common';

/** In a browser the copies stand one below the other, after the template that the designer edits. */
@Component({
  selector: 'app-collection-container-cmp',
  imports: [AsyncPipe, ElementsDirective, InTurnDirective, PlaceDirective, OrderByPipe],
  templateUrl: './collection-container.component.web.html',
  styleUrls: [
    '../framework/container.component.web.css',
    './collection-container.component.web.css',
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CollectionContainerComponent extends CollectionContainerCommonComponent {}
