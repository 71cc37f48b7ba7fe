import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { defaultIfEmpty, of } from 'rxjs';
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

  constructor() {
    this.location.subscribe(() => this.passPage());
  }

  addStep(): void {
    const state = history.state as StepState | null;
    if (!state?.isOverlayStep) {
      history.replaceState({ ...state, hasOverlayStep: true }, '');
      history.pushState({ ...state, isOverlayStep: true }, '');
    }
  }

  /** What was closed in another way has left its step behind. The way back from there goes on. */
  private passPage(): void {
    const isSamePage = this.location.path(true) === this.router.url;
    const isOpen = document.querySelector('app-overlay') !== null;
    if (isSamePage && !isOpen && (history.state as StepState | null)?.hasOverlayStep) {
      this.unsavedPage
        .leave(() => of(true))
        .pipe(defaultIfEmpty(false))
        .subscribe((mayLeave) => (mayLeave ? history.back() : this.addStep()));
    }
  }
}
