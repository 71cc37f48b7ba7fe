import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { AfterViewChecked } from '@angular/core';

/** Calls the controls of a row by its labels, but not by those that name other buttons. */
@Directive({ selector: '[appRowName]' })
export class RowNameDirective implements AfterViewChecked {
  /** For a row without labels. */
  @Input({ required: true }) appRowName!: string;

  private readonly row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewChecked(): void {
    const [control, more] = ['tap', 'more'].map((name) =>
      this.row.querySelector(`:scope > .app-${name}`),
    );
    if (!control && !more) {
      return;
    }
    const labels = [...this.row.querySelectorAll('app-label-cmp')]
      .filter((label) => !label.closest('button'))
      .map((label) => label.textContent.trim())
      .join(', ');
    setName(control, labels || this.appRowName);
    setName(more, [more?.textContent.trim(), labels].filter(Boolean).join(': '));
  }
}

function setName(control: Element | null, name: string): void {
  if (control && name !== control.ariaLabel) {
    control.ariaLabel = name;
  }
}
