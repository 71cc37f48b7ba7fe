import { Directive, inject, Input } from '@angular/core';
import { Router } from '@angular/router';

/** A link to another page of the application. That of the router would make every player heavier. */
@Directive({
  selector: 'a[appPageLink]',
  host: { '[href]': 'appPageLink', '(click)': 'open($event)' },
})
export class PageLinkDirective {
  @Input({ required: true }) appPageLink!: string;

  private readonly router = inject(Router);

  protected open(event: MouseEvent): void {
    if (!event.ctrlKey && !event.metaKey && !event.shiftKey) {
      event.preventDefault();
      void this.router.navigateByUrl(this.appPageLink);
    }
  }
}
