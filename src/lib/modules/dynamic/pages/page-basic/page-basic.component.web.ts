import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementComponent } from '#lib/elements/host/element.component';
import { PageComponent } from '#variant/dynamic/pages/page.component';

/** Shows the elements of a page one under the other. */
@Component({
  selector: 'app-page-basic',
  imports: [ElementComponent, PlaceDirective],
  templateUrl: '../page.component.web.html',
  styleUrl: '../page.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageBasicComponent extends PageComponent {
  @Input() type?: string | null;
  /** Only phones have modals of a given height. */
  @Input() forceModalHeight?: string | null;
}
