import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  inject,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Says at a form that saves by itself that it could not do so, wherever in it the user is typing. */
@Component({
  selector: 'app-refused-answers',
  imports: [TranslatePipe],
  template: `{{ 'answers_refused' | translate }}`,
  styles: `
    :host {
      display: block;
      position: sticky;
      top: 0;
      z-index: 1;
      padding: var(--space) calc(1.5 * var(--space));
      border-radius: var(--radius);
      color: white;
      background: color-mix(in srgb, var(--color-danger) 85%, black);
    }
  `,
  host: { role: 'alert' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RefusedAnswersComponent {
  constructor() {
    const notice = inject<ElementRef<Element>>(ElementRef).nativeElement;
    afterNextRender(() => {
      const field = document.activeElement;
      if (notice.parentElement?.contains(field)) {
        field?.scrollIntoView({ block: 'nearest' });
      }
    });
  }
}
