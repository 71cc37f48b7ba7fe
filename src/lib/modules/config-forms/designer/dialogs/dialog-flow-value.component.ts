/*
 * Shows a value as indented JSON and keeps up with it while the dialog is open. The opener passes
 * a stream, and each value from it replaces the text.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Observable } from 'rxjs';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

/** A value to look at, as long as the dialog is open. */
export interface ShownValue {
  /**
   * Without a title, or with an empty one, the heading is hidden.
   */
  readonly title?: string;
  readonly currentValue: Observable<unknown>;
}

/** Shows what a flow variable holds. */
@Component({
  selector: 'app-dialog-flowvalue-cmp',
  template: `
    <h2 class="title" [hidden]="!data.title">{{ data.title }}</h2>
    <pre class="mono" tabindex="0">{{ text }}</pre>
    <div class="foot">
      <button class="btn large" type="button" (click)="overlay.close()">Fermer</button>
    </div>
  `,
  styles: `
    pre {
      overflow: auto;
      max-height: 60vh;
      margin: var(--s3) 0;
    }
  `,
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogFlowValueComponent {
  protected readonly overlay = inject<OverlayRef<ShownValue>>(OverlayRef);
  protected readonly data = this.overlay.data;
  /**
   * Stands there until the stream brings its first value.
   */
  protected text = 'null';

  constructor() {
    // JSON.stringify gives undefined, not a text, for undefined, so that is turned into null
    // first. Values such as 0 and false stay as they are.
    this.data.currentValue
      .pipe(takeUntilDestroyed())
      .subscribe((value) => (this.text = JSON.stringify(value ?? null, null, 2)));
  }
}
