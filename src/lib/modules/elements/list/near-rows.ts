import { ElementRef, Injectable, NgZone, inject } from '@angular/core';
import type { ChangeDetectorRef, OnDestroy } from '@angular/core';

/**
 * Lets only the rows of a list work that are on screen or about to be. A row is first built when it
 * comes near, and rests as it is when it has gone.
 */
@Injectable()
export class NearRows implements OnDestroy {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly rows = new Map<Element, ChangeDetectorRef>();
  private observer?: IntersectionObserver;

  add(row: HTMLElement, changeDetector: ChangeDetectorRef): void {
    changeDetector.detach();
    this.rows.set(row, changeDetector);
  }

  remove(row: HTMLElement): void {
    this.rows.delete(row);
    this.observer?.unobserve(row);
  }

  /** Builds what a new load has put on screen, before anybody sees it empty. */
  buildFirst(): void {
    const rows = [...this.rows.keys()];
    const farRows = new Set(rows.filter((row) => !isNear(row)));
    for (const [row, changeDetector] of this.rows) {
      if (!farRows.has(row)) {
        changeDetector.reattach();
        changeDetector.detectChanges();
      }
    }
    if (farRows.size > 0) {
      this.observer ??= this.createObserver();
      farRows.forEach((row) => this.observer?.observe(row));
    }
  }

  ngOnDestroy(): void {
    this.observer?.disconnect();
  }

  /** The browser tells which rows come and go from then on. */
  private createObserver(): IntersectionObserver {
    this.reserveSpace();
    return new IntersectionObserver(
      (changes) => this.zone.run(() => changes.forEach((change) => this.follow(change))),
      // A screen ahead, whether the list scrolls or the page around it.
      { rootMargin: '100%', scrollMargin: '100%' },
    );
  }

  private follow({ target, isIntersecting }: IntersectionObserverEntry): void {
    const changeDetector = this.rows.get(target);
    if (isIntersecting) {
      changeDetector?.reattach();
    } else {
      changeDetector?.detach();
    }
  }

  /** Makes the list about as long as it will be once every row is built. */
  private reserveSpace(): void {
    const builtRow = [...this.rows.keys()].find((row) => row.childElementCount > 0);
    if (builtRow) {
      const { height } = builtRow.getBoundingClientRect();
      this.list.style.setProperty('--row-height', `${height}px`);
    }
  }
}

/** Whether the row is on screen, or less than a screen away. */
function isNear(row: Element): boolean {
  const { top, bottom } = row.getBoundingClientRect();
  return top <= 2 * innerHeight && bottom >= -innerHeight;
}
