import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { PageComponent } from '#variant/dynamic/pages/page.component';

/** Shows the elements of a page one under the other. */
@Component({
  selector: 'app-page-basic',
  imports: [ElementsDirective, PlaceDirective],
  templateUrl: '../page.component.web.html',
  styleUrl: '../page.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageBasicComponent extends PageComponent {
  @Input() type?: string | null;
  /** Only phones have modals of a given height. */
  @Input() forceModalHeight?: string | null;
}
