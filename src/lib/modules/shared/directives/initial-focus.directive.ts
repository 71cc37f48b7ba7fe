import { Directive, ElementRef, inject } from '@angular/core';
import type { AfterViewInit } from '@angular/core';

/** Gives an element the focus when its dialog opens. */
@Directive({ selector: '[appInitialFocus]' })
export class InitialFocusDirective implements AfterViewInit {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit(): void {
    // The dialog itself takes the focus in this turn.
    queueMicrotask(() => this.element.focus());
  }
}
