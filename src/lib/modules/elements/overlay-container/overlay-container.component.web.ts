import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { OverlayContainer } from './overlay-container.definition';

/** In a browser the elements stand one below the other. */
@Component({
  selector: 'app-overlay-container-cmp',
  imports: [ElementsDirective, PlaceDirective, OrderByPipe],
  templateUrl: './overlay-container.component.web.html',
  styleUrl: '../framework/container.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OverlayContainerComponent extends BlockAbstract<OverlayContainer> {}
