/*
 * Shows a single notice as an alert, with a text worked out from the route by a shared function
 * that the template calls anew on each check.
 */
import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { getPageNotice } from './page-notice';

/** Stands in place of a page whose configuration this application does not understand. */
@Component({
  selector: 'app-broken-page',
  template: `<p role="alert">{{ getPageNotice('broken', route, translateService) }}</p>`,
  styles: `
    p {
      margin: 20vh auto;
      max-width: 36ch;
      padding: 0 calc(2 * var(--space));
      text-align: center;
      color: var(--color-muted);
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BrokenPageComponent {
  @Input({ required: true }) route!: string;

  /**
   * A template sees only the members of its class, so the imported function needs a field here.
   */
  protected readonly getPageNotice = getPageNotice;
  protected readonly translateService = inject(TranslateService);
}
