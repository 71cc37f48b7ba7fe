import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ButtonAbstract } from '#lib/elements/framework/button-abstract';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';

@Component({
  selector: 'app-button-cmp',
  imports: [ElementsDirective, PlaceDirective, OrderByPipe],
  templateUrl: '../framework/button-abstract.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ButtonComponent extends ButtonAbstract {}
