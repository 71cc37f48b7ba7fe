import { Directive, ElementRef, Input, NgZone, inject } from '@angular/core';
import type { OnChanges } from '@angular/core';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { paintOnce } from './paint-once';

/** What the components of both page kinds have in common. */
@Directive()
export abstract class PageCommonComponent implements OnChanges {
  @Input({ required: true }) pageDefinition!: PageBaseDefinition;
  @Input() pageData!: PageData;
  @Input() currentRoute!: string;
  @Input() backgroundImageUrl = '';

  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    inject(NgZone).runOutsideAngular(() => paintOnce(this.element));
  }

  /** Puts the elements in their order, in the page itself: every later reader finds them so. */
  ngOnChanges(): void {
    console.log(`------------pageData on page ${this.currentRoute}-----------`);
    this.pageDefinition.elements.sort((a, b) => (a.order ?? 0) - (b.order ?? 0));
  }
}
