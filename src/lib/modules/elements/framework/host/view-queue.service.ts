import { Injectable, NgZone, afterEveryRender, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import type { ViewQueue } from '#lib/elements/framework/place';
import { whenIdle } from '#lib/shared/utils/when-idle';

/** Of a view of a kind that was never measured: a question under its label. In pixels. */
const USUAL_HEIGHT = 80;
/** So many are built before the next look. */
const STEP = 6;
/** How long the views that nobody sees yet may keep the page busy at a time, in milliseconds. */
const SLICE = 10;
const REACHED_BY_TAB = 'input, select, textarea, button, a[href], [tabindex]';

interface WaitingView {
  /** Views of one kind are about equally high. */
  kind: object;
  build: () => void;
}

/**
 * Builds what is seen first, and the rest in its order while the page rests. A view that waits leaves its
 * place empty, as high as its neighbours, and is built as soon as the user comes near.
 */
@Injectable({ providedIn: 'root' })
export class ViewQueueService implements ViewQueue {
  private readonly zone = inject(NgZone);
  private readonly waiting = new Map<HTMLElement, WaitingView>();
  private readonly heights = new WeakMap<object, number>();
  /** A place with a view of each kind whose height isn't known yet. */
  private readonly samples = new Map<object, HTMLElement>();
  /** How much of the screen the views fill that were built before anybody looked where they stand. */
  private filledHeight = 0;
  private screenHeight = innerHeight;
  private isBuilding = false;
  private isRestPlanned = false;

  constructor() {
    const listen = (type: string) =>
      fromEvent(document, type, { capture: true, passive: true }).pipe(takeUntilDestroyed());
    this.zone.runOutsideAngular(() => {
      // A scroll is heard before it is painted.
      listen('scroll').subscribe(() => this.findSeen().length && this.zone.run(() => {}));
      listen('keydown').subscribe((event) => this.prepareTab(event as KeyboardEvent));
    });
    afterEveryRender({ mixedReadWrite: () => this.settle() });
  }

  enter(host: HTMLElement, kind: object, build: () => void): boolean {
    if (this.isBuilding) {
      return true;
    }
    if (this.waiting.has(host)) {
      return false;
    }
    if (this.filledHeight < this.screenHeight) {
      this.filledHeight += this.heights.get(kind) ?? USUAL_HEIGHT;
      this.takeSample(host, kind);
      return true;
    }
    this.waiting.set(host, { kind, build });
    this.reserveHeight(host, kind);
    return false;
  }

  leave(host: HTMLElement): void {
    this.waiting.delete(host);
  }

  /** Builds what waits around an element, which somebody is about to look for. */
  bringForward(element: Element): void {
    for (const host of this.waiting.keys()) {
      if (host.contains(element)) {
        this.build(host);
      }
    }
  }

  private build(host: HTMLElement): void {
    const view = this.waiting.get(host);
    if (!view) {
      return;
    }
    this.waiting.delete(host);
    host.style.removeProperty('min-height');
    this.isBuilding = true;
    try {
      // What a check has built afterwards would otherwise wait and listen outside, where no check follows.
      this.zone.run(view.build);
    } finally {
      this.isBuilding = false;
    }
    this.takeSample(host, view.kind);
  }

  /** The page stands, and is about to be painted. */
  private settle(): void {
    this.filledHeight = 0;
    this.measureSamples();
    if (this.waiting.size === 0) {
      return;
    }
    for (let seen = this.findSeen(); seen.length > 0; seen = this.findSeen()) {
      seen.slice(0, STEP).forEach((host) => this.build(host));
    }
    this.planRest();
  }

  private takeSample(host: HTMLElement, kind: object): void {
    if (!this.heights.has(kind) && !this.samples.has(kind)) {
      this.samples.set(kind, host);
    }
  }

  private measureSamples(): void {
    if (this.samples.size > 0) {
      this.screenHeight = innerHeight;
      this.samples.forEach((host, kind) => {
        const { height } = host.getBoundingClientRect();
        if (height > 0) {
          this.heights.set(kind, height);
        }
      });
      this.waiting.forEach(
        ({ kind }, host) => this.samples.has(kind) && this.reserveHeight(host, kind),
      );
      this.samples.clear();
    }
  }

  private reserveHeight(host: HTMLElement, kind: object): void {
    const height = this.heights.get(kind);
    if (height) {
      host.style.minHeight = `${height}px`;
    }
  }

  private findSeen(): HTMLElement[] {
    this.measureSamples();
    // Neighbours stand one below the other: to measure all of them would take as long as to build a screen.
    const ended = new Set<Element | null>();
    return [...this.waiting.keys()].filter((host) => {
      if (ended.has(host.parentElement)) {
        return false;
      }
      const { top, bottom, left, right } = host.getBoundingClientRect();
      if (top > innerHeight) {
        ended.add(host.parentElement);
      }
      return top <= innerHeight && bottom >= 0 && left <= innerWidth && right >= 0;
    });
  }

  private planRest(): void {
    if (this.isRestPlanned) {
      return;
    }
    this.isRestPlanned = true;
    this.zone.runOutsideAngular(() =>
      whenIdle(() => {
        this.isRestPlanned = false;
        this.zone.run(() => this.buildSlice());
      }),
    );
  }

  private buildSlice(): void {
    const end = performance.now() + SLICE;
    for (const host of this.waiting.keys()) {
      if (performance.now() > end) {
        break;
      }
      this.build(host);
    }
    if (this.waiting.size > 0) {
      this.planRest();
    }
  }

  /** The key leads to the next field, which has to be there. */
  private prepareTab({ key, shiftKey }: KeyboardEvent): void {
    const start = document.activeElement;
    if (key !== 'Tab' || this.waiting.size === 0 || !start) {
      return;
    }
    const side = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
    const ahead = [...this.waiting.keys()].filter(
      (host) => start === document.body || start.compareDocumentPosition(host) & side,
    );
    this.zone.run(() => {
      for (const host of shiftKey ? ahead.reverse() : ahead) {
        this.build(host);
        if (host.querySelector(REACHED_BY_TAB)) {
          break;
        }
      }
    });
  }
}
