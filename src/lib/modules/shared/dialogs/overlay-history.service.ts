import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Subject, of } from 'rxjs';
import { leaveDialog } from '#lib/dynamic/navigation/on-back-press';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';

interface StepState {
  /** Of a page: the next step of the history belongs to what was open over it. */
  hasOverlayStep?: boolean;
  isOverlayStep?: boolean;
}

/**
 * Gives what opens over a page, or would be lost with it, a step of its own in the history of the browser.
 * So the browser's way back closes it, or asks first, and stays on the page.
 */
@Injectable({ providedIn: 'root' })
export class OverlayHistoryService {
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly unsavedPage = inject(UnsavedPageService);

  /** The browser shows another page, and nothing over the one before can stay. */
  readonly pageLeft = new Subject<void>();

  constructor() {
    this.location.subscribe(() => this.followBrowser());
  }

  addStep(): void {
    const state = history.state as StepState | null;
    if (!state?.isOverlayStep) {
      history.replaceState({ ...state, hasOverlayStep: true }, '');
      history.pushState({ ...state, isOverlayStep: true }, '');
    }
  }

  private followBrowser(): void {
    if (this.location.path(true) !== this.router.url) {
      this.pageLeft.next();
    } else if (leaveDialog()) {
      // The page below, or what else is open, may need the step that was just taken.
      this.addStep();
    } else if ((history.state as StepState | null)?.hasOverlayStep) {
      this.leavePage();
    }
  }

  /** What was closed in another way has left its step behind. The way back from there goes on. */
  private leavePage(): void {
    let steps = -1;
    this.unsavedPage
      .leave(() => of(null))
      .subscribe(() => {
        history.go(steps);
        steps = 0;
      });
    if (steps) {
      // Another way back meanwhile is held, too.
      this.addStep();
      steps = -2;
    }
  }
}
