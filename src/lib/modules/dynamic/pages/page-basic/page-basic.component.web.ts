import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { PageComponent } from '#variant/dynamic/pages/page.component';
import { ElementComponent } from '#lib/elements/framework/element.component';

/** Shows the elements of a page one under the other. */
@Component({
  selector: 'app-page-basic',
  imports: [ElementComponent],
  templateUrl: '../page.component.web.html',
  styleUrl: '../page.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageBasicComponent extends PageComponent {
  @Input() type?: string | null;
  /** Only phones have modals of a given height. */
  @Input() forceModalHeight?: string | null;
}
