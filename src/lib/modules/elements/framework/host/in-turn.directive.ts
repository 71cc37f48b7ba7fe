/*
 * Puts the template into its row at once, or when the queue calls for it. With a designer, or with
 * elements that can't all wait, the queue is skipped. Otherwise `enter` decides: true means fill
 * now, false keeps the callback until the row's turn comes or the row leaves.
 */
import { Directive, Input, TemplateRef, ViewContainerRef, inject } from '@angular/core';
import type { OnDestroy, OnInit } from '@angular/core';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import { canAllWait } from './can-wait';
import { ViewQueueService } from './view-queue.service';

/** Fills one row of many in its turn, when these elements merely draw. The row itself stands before. */
@Directive({ selector: '[appInTurn]' })
export class InTurnDirective implements OnInit, OnDestroy {
  @Input({ required: true }) appInTurn!: ElementDefinitionAbstract[];

  private readonly content = inject<TemplateRef<unknown>>(TemplateRef);
  private readonly container = inject(ViewContainerRef);
  private readonly designer = inject(PageDesigner, { optional: true });
  private readonly viewQueue = inject(ViewQueueService);
  private row?: HTMLElement;

  ngOnInit(): void {
    if (this.designer || !canAllWait(this.appInTurn)) {
      this.fill();
      return;
    }
    // The container is anchored at a comment node inside the row, so the row is its parent.
    this.row = (this.container.element.nativeElement as Node).parentNode as HTMLElement;
    // A fill during ngOnInit is checked by the running pass; one that the queue calls later must
    // check its view itself. The array is the kind, so rows that share it share a measured height.
    if (this.viewQueue.enter(this.row, this.appInTurn, () => this.fill().detectChanges())) {
      this.fill();
    }
  }

  ngOnDestroy(): void {
    if (this.row) {
      this.viewQueue.leave(this.row);
    }
  }

  private fill() {
    return this.container.createEmbeddedView(this.content);
  }
}
