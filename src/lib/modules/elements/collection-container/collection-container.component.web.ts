import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementComponent } from '#lib/elements/host/element.component';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import { CollectionContainerCommonComponent } from './collection-container.component.common';

/** In a browser the copies stand one below the other, after the template that the designer edits. */
@Component({
  selector: 'app-collection-container-cmp',
  imports: [AsyncPipe, ElementComponent, PlaceDirective, OrderByPipe],
  templateUrl: './collection-container.component.web.html',
  styleUrls: [
    '../framework/container.component.web.css',
    './collection-container.component.web.css',
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CollectionContainerComponent extends CollectionContainerCommonComponent {}
