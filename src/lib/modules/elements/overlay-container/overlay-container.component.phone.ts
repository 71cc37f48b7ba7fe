/*
 * Draws an overlay container on a phone. The class adds nothing to its base, so what sets it apart
 * is the template and stylesheet, with the elements directive and the ordering pipe at the
 * template's disposal.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { OverlayContainer } from './overlay-container.definition';

@Component({
  selector: 'app-overlay-container-cmp',
  imports: [ElementsDirective, OrderByPipe],
  templateUrl: './overlay-container.component.phone.html',
  styleUrl: './overlay-container.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OverlayContainerComponent extends BlockAbstract<OverlayContainer> {}
