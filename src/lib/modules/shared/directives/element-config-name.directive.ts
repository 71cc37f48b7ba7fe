import { Directive, ElementRef, inject, Input } from '@angular/core';
import type { OnInit } from '@angular/core';
import type { InheritData } from '#lib/documents/config-document';

/** Colours the name of an element that inherits from another, or that others may inherit from. */
@Directive({ selector: '[appEltName]' })
export class ElementConfigNameDirective implements OnInit {
  @Input({ required: true }) appEltName!: { readonly inheritData: InheritData };

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);

  ngOnInit(): void {
    const inheritData = this.appEltName.inheritData;
    if (inheritData?.isOrigin) {
      this.host.nativeElement.style.color = 'red';
    } else if (inheritData?.origin) {
      this.host.nativeElement.style.color = 'purple';
    }
  }
}
