import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActionService } from '#lib/actions/framework/action.service';
import type { OverlayPageData } from '#lib/actions/framework/open-overlay-page';
import { getVisit } from '#lib/actions/framework/visit';
import type { Context } from '#lib/config-forms/definitions/context';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

/**
 * The runs whose values are meant for the document that a form shows: those that began while it was there, and the one
 * that has opened it. Another document may have been in a form with the same id before.
 */
@Injectable()
export class ConcernedRuns {
  private readonly begun = new WeakSet<Context>();
  private readonly visit = getVisit();
  private readonly overlay = inject<OverlayRef<OverlayPageData>>(OverlayRef, { optional: true });

  constructor() {
    inject(ActionService)
      .runs.pipe(takeUntilDestroyed())
      .subscribe(({ context }) => this.begun.add(context));
  }

  has(run: Context): boolean {
    return this.begun.has(run) || this.isOpener(run);
  }

  private isOpener(run: Context): boolean {
    return this.overlay ? this.overlay.data.run === run : getVisit(run) === this.visit;
  }
}
