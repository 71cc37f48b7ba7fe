import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ElementComponent } from '#lib/elements/host/element.component';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { GroupContainer } from './group-container.definition';

@Component({
  selector: 'app-group-container-cmp',
  imports: [ElementComponent, ElementConfigNameDirective, OrderByPipe],
  templateUrl: './group-container.component.web.html',
  styleUrl: '../framework/container.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GroupContainerComponent extends BlockAbstract<GroupContainer> {
  protected readonly configParametersService = inject(ConfigParametersService);
}
