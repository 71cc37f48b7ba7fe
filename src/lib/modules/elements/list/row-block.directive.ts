import { Directive, ElementRef, TemplateRef, ViewContainerRef, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { NearRows } from './near-rows';
import type { NearPart } from './near-rows';

/** Shows the rows of a block while they are near. Afterwards, the element around them keeps their room. */
@Directive({ selector: '[appRowBlock]' })
export class RowBlockDirective implements NearPart, OnDestroy {
  private readonly rows = inject<TemplateRef<unknown>>(TemplateRef);
  private readonly container = inject(ViewContainerRef);
  private readonly nearRows = inject(NearRows);
  private readonly block = inject<ElementRef<Comment>>(ElementRef).nativeElement.parentElement!;
  private hasInput = false;

  constructor() {
    this.block.addEventListener('input', () => (this.hasInput = true));
    this.nearRows.addBlock(this.block, this);
  }

  ngOnDestroy(): void {
    this.nearRows.remove(this.block);
  }

  reattach(): void {
    if (this.container.length === 0) {
      this.container.createEmbeddedView(this.rows);
    }
  }

  detectChanges(): void {
    this.container.get(0)?.detectChanges();
  }

  detach(): void {
    if (this.container.length > 0 && !this.isInUse()) {
      const { offsetHeight, children } = this.block;
      this.block.style.setProperty('--row-height', `${offsetHeight / children.length}px`);
      this.container.clear();
    }
  }

  /** A press may end after the page was scrolled, and what is typed in a row is nowhere else. */
  private isInUse(): boolean {
    return this.hasInput || !!this.block.querySelector(':focus, :active');
  }
}
