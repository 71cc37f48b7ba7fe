import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { AfterViewChecked } from '@angular/core';

/** Calls the control of a row, by its labels, but not by those that name other buttons. */
@Directive({ selector: '[appRowName]' })
export class RowNameDirective implements AfterViewChecked {
  /** For a row without labels. */
  @Input({ required: true }) appRowName!: string;

  private readonly row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewChecked(): void {
    const control = this.row.querySelector(':scope > .app-tap');
    if (!control) {
      return;
    }
    const labels = [...this.row.querySelectorAll('app-label-cmp')]
      .filter((label) => !label.closest('button'))
      .map((label) => label.textContent.trim())
      .join(', ');
    const name = labels || this.appRowName;
    if (name !== control.getAttribute('aria-label')) {
      control.setAttribute('aria-label', name);
    }
  }
}
