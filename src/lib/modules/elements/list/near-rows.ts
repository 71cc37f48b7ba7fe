import { ElementRef, Injectable, inject } from '@angular/core';
import type { ChangeDetectorRef, OnDestroy } from '@angular/core';

/** About what a screen holds. */
const ROWS_AT_ONCE = 20;

/**
 * Lets only the rows of a list work that are on screen or about to be. A row is first built when it
 * comes near, and rests as it is when it has gone.
 */
@Injectable()
export class NearRows implements OnDestroy {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly rows = new Map<Element, ChangeDetectorRef>();
  private rowsAtOnce = ROWS_AT_ONCE;
  private builtRow?: HTMLElement;
  private rowHeight = 0;
  private observer?: IntersectionObserver;

  /** The first of the rows that follow must not wait until the browser has placed them. */
  startLoad(): void {
    this.rowsAtOnce = ROWS_AT_ONCE;
  }

  add(row: HTMLElement, changeDetector: ChangeDetectorRef): void {
    if (this.rowsAtOnce > 0) {
      this.rowsAtOnce--;
      this.builtRow ??= row;
      return;
    }
    changeDetector.detach();
    this.rows.set(row, changeDetector);
    this.observer ??= this.createObserver();
    this.observer.observe(row);
  }

  remove(row: Element): void {
    this.rows.delete(row);
    this.observer?.unobserve(row);
  }

  ngOnDestroy(): void {
    this.observer?.disconnect();
  }

  private createObserver(): IntersectionObserver {
    return new IntersectionObserver(
      (changes) => {
        this.reserveSpace();
        for (const { target, isIntersecting } of changes) {
          const changeDetector = this.rows.get(target);
          if (isIntersecting) {
            changeDetector?.reattach();
          } else {
            changeDetector?.detach();
          }
        }
      },
      // A screen ahead, whether the list scrolls or the page around it.
      { rootMargin: '100%', scrollMargin: '100%' },
    );
  }

  /** Makes the list about as long as it will be once every row is built. */
  private reserveSpace(): void {
    const height = this.rowHeight || this.builtRow?.offsetHeight;
    if (height && height !== this.rowHeight) {
      this.rowHeight = height;
      this.list.style.setProperty('--row-height', `${height}px`);
    }
  }
}
