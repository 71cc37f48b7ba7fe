import { Directive, ElementRef, inject } from '@angular/core';
import type { AfterViewInit } from '@angular/core';

const ID = 'app-dialog-question';

/** What a dialog asks: whoever listens hears it as the dialog opens, before the button that has the focus. */
@Directive({ selector: '[appDialogQuestion]', host: { id: ID } })
export class DialogQuestionDirective implements AfterViewInit {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit(): void {
    const dialog = this.element.closest('dialog');
    dialog?.setAttribute('role', 'alertdialog');
    dialog?.setAttribute('aria-describedby', ID);
  }
}
