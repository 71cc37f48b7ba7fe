import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ElementComponent } from '#lib/elements/host/element.component';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { OverlayContainer } from './overlay-container.definition';

/** In a browser the elements stand one below the other. */
@Component({
  selector: 'app-overlay-container-cmp',
  imports: [ElementComponent, ElementConfigNameDirective, OrderByPipe],
  templateUrl: './overlay-container.component.web.html',
  styleUrl: '../framework/container.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OverlayContainerComponent extends BlockAbstract<OverlayContainer> {
  protected readonly configParametersService = inject(ConfigParametersService);
}
