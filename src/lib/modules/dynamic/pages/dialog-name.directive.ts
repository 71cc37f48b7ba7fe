import { Directive, ElementRef, afterEveryRender, inject } from '@angular/core';
import { FIRST_LABEL } from './dynamic-page/page-heading.directive';

/** Calls the dialog around a page as those who listen would know the page: by its first label. */
@Directive({ selector: '[appDialogName]' })
export class DialogNameDirective {
  constructor() {
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterEveryRender({
      mixedReadWrite: () => {
        const name = page.querySelector(FIRST_LABEL)?.textContent.trim();
        const dialog = page.closest('dialog');
        if (name && dialog && dialog.ariaLabel !== name) {
          dialog.ariaLabel = name;
        }
      },
    });
  }
}
