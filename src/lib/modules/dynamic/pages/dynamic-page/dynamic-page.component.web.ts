/*
 * Shows the configured page in a browser. The base class follows the address, checks the login and
 * opens the page, while this class gives the document the project's styles and turns the
 * background's address into a value for CSS. The styles are set once, when the component is
 * created, and not again for each page that the same component shows.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';
import { PageScrollViewComponent } from '#variant/dynamic/pages/page-scroll-view/page-scroll-view.component';
import { BrokenPageComponent } from './broken-page.component';
import { toCssImage } from './css-image';
import { DynamicPageCommonComponent } from './dynamic-page.component.common';
import { PageHeadingDirective } from './page-heading.directive';
import { replaceProjectStyles } from './project-styles';

/** Shows the configured page that the address names, in a browser. */
@Component({
  selector: 'app-dynamic-page',
  imports: [BrokenPageComponent, PageBasicComponent, PageHeadingDirective, PageScrollViewComponent],
  templateUrl: './dynamic-page.component.web.html',
  styleUrl: './dynamic-page.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DynamicPageComponent extends DynamicPageCommonComponent {
  /** Edits the pages of modals, too, which no player shows alone. */
  protected readonly designer = inject(PageDesigner, { optional: true });

  constructor() {
    super();
    this.addStyleToDom();
  }

  /**
   * Worked out at each read, so the path of an asset that arrives after its page is picked up
   * without a further step.
   */
  protected get backgroundImage(): string {
    return toCssImage(this.backgroundImageUrl);
  }

  /** Replaces the styles of the project shown before. */
  addStyleToDom(): void {
    const { cssString, globalConfigDecoded } = StaticConfig.config;
    // An absent global style sheet is passed as an empty text, not left out: the call must also
    // replace the element that the project before had filled.
    replaceProjectStyles(cssString.web, globalConfigDecoded?.globalCss.web ?? '');
  }
}
