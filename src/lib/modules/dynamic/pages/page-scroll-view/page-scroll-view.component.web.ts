import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { PageComponent } from '#variant/dynamic/pages/page.component';

/** Shows the elements of a page one under the other; in a browser every page scrolls. */
@Component({
  selector: 'app-page-scroll-view',
  imports: [ElementsDirective, PlaceDirective],
  templateUrl: '../page.component.web.html',
  styleUrl: '../page.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageScrollViewComponent extends PageComponent {}
