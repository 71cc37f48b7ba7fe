import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ButtonAbstract } from '#lib/elements/framework/button-abstract';
import { ElementComponent } from '#lib/elements/host/element.component';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';

@Component({
  selector: 'app-button-cmp',
  imports: [ElementComponent, ElementConfigNameDirective, OrderByPipe],
  templateUrl: '../framework/button-abstract.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ButtonComponent extends ButtonAbstract {}
