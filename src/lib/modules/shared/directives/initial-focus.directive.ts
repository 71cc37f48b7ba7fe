import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { AfterViewInit } from '@angular/core';

/** Gives an element the focus when its dialog opens. */
@Directive({ selector: '[appInitialFocus]' })
export class InitialFocusDirective implements AfterViewInit {
  /** False for an element that is not meant this time. */
  @Input() appInitialFocus: boolean | '' = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit(): void {
    if (this.appInitialFocus !== false) {
      // The dialog itself takes the focus in this turn.
      queueMicrotask(() => this.element.focus());
    }
  }
}
