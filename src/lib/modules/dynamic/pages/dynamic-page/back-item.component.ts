/*
 * Draws a button with an arrow and passes each click on through an output, without navigating
 * itself. The drawing is hidden from screen readers, so the translated label is the only name the
 * button has for them.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** The bar with the way back, for phones without a back button. */
@Component({
  selector: 'app-back-item',
  imports: [TranslatePipe],
  template: `
    <button type="button" [attr.aria-label]="'page_back' | translate" (click)="press.emit()">
      <svg viewBox="0 0 24 24" width="25" height="25" aria-hidden="true">
        <path d="M15 4 7 12l8 8" />
      </svg>
    </button>
  `,
  styles: `
    button {
      width: var(--touch);
      height: var(--touch);
      padding: 0;
      border: 0;
      background: none;
      color: var(--color-accent);
    }

    path {
      fill: none;
      stroke: currentcolor;
      stroke-width: 2.5;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BackItemComponent {
  /**
   * Carries no value: what going back means is up to the parent.
   */
  @Output() readonly press = new EventEmitter<void>();
}
