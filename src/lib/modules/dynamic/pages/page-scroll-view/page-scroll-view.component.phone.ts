import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { PageComponent } from '#variant/dynamic/pages/page.component';

/** Shows the elements of a page one under the other, on a page that scrolls. */
@Component({
  selector: 'app-page-scroll-view',
  imports: [ElementsDirective],
  templateUrl: './page-scroll-view.component.phone.html',
  styleUrl: '../page.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageScrollViewComponent extends PageComponent {}
