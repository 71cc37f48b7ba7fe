import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { PageComponent } from '#variant/dynamic/pages/page.component';

/** Shows the elements of a page one under the other, on the whole screen, in a modal or in a drawer. */
@Component({
  selector: 'app-page-basic',
  imports: [ElementsDirective],
  templateUrl: './page-basic.component.phone.html',
  styleUrl: '../page.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageBasicComponent extends PageComponent {
  @Input() type?: string | null;
  @Input() forceModalHeight?: string | null;
  /** A drawer has room for more than the height that its page asks for. */
  @Input() isInDrawer = false;

  /** Null for the height of the content. A share is one of the screen, since a modal fits its page. */
  protected get height(): string | null {
    if (this.type === 'PageBasic') {
      return '100%';
    }
    const height = this.forceModalHeight || this.pageDefinition.modalHeight;
    if (!height) {
      return null;
    }
    return Number.isNaN(Number(height)) ? height.replace('%', 'dvh') : `${height}px`;
  }
}
