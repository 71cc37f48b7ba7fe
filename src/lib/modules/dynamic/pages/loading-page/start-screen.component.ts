import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { OnDestroy } from '@angular/core';

// The host page shows the same screen from the first moment of the document on.
let since = 0;
let lastSeen = Infinity;

/**
 * The calm screen of everything that starts: a logo, a sign of progress, and what the caller says below.
 * It comes up only when the start takes a while. A screen that follows another carries on where that one was.
 */
@Component({
  selector: 'app-start-screen',
  template: `
    <span class="start-logo"></span>
    @if (busy) {
      <span class="start-progress" role="progressbar" aria-labelledby="start-message"></span>
    }
    <div id="start-message" class="start-message"><ng-content /></div>
  `,
  host: { role: 'main', class: 'start-screen', '[style.--start-age]': 'age' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StartScreenComponent implements OnDestroy {
  @Input() busy = true;

  protected readonly age: string;

  constructor() {
    const now = performance.now();
    if (now - lastSeen > 500) {
      since = now;
    }
    this.age = `${Math.round(now - since)}ms`;
  }

  ngOnDestroy(): void {
    lastSeen = performance.now();
  }
}
