import { ElementRef, Injectable, NgZone, inject } from '@angular/core';
import type { ChangeDetectorRef, OnDestroy } from '@angular/core';

/** What works while it is on screen or about to be. */
export type NearPart = Pick<ChangeDetectorRef, 'reattach' | 'detach' | 'detectChanges'>;

/**
 * Lets only the rows of a list work that are on screen or about to be. A row is first built when it
 * comes near, and rests as it is when it has gone. In a long list, rows come to the page in blocks.
 */
@Injectable()
export class NearRows implements OnDestroy {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly blocks = new Map<Element, NearPart>();
  private readonly rows = new Map<Element, NearPart>();
  private observer?: IntersectionObserver;
  private hasReservedSpace = false;

  add(row: HTMLElement, changeDetector: ChangeDetectorRef): void {
    changeDetector.detach();
    this.rows.set(row, changeDetector);
  }

  addBlock(element: HTMLElement, block: NearPart): void {
    this.blocks.set(element, block);
  }

  remove(part: HTMLElement): void {
    this.blocks.delete(part);
    this.rows.delete(part);
    this.observer?.unobserve(part);
  }

  /** Builds what a new load has put on screen, before anybody sees it empty. */
  buildFirst(): void {
    this.build(this.blocks);
    this.build(this.rows);
    if (this.observer && !this.hasReservedSpace) {
      this.reserveSpace();
    }
  }

  ngOnDestroy(): void {
    this.observer?.disconnect();
  }

  /** The browser tells which rows come and go from then on. */
  private createObserver(): IntersectionObserver {
    return new IntersectionObserver(
      (changes) => this.zone.run(() => this.follow(changes)),
      // A screen ahead, whether the list scrolls or the page around it.
      { rootMargin: '100%', scrollMargin: '100%' },
    );
  }

  private follow(changes: IntersectionObserverEntry[]): void {
    const newBlocks: Element[] = [];
    for (const { target, isIntersecting } of changes) {
      const part = this.blocks.get(target) ?? this.rows.get(target);
      if (!isIntersecting) {
        part?.detach();
      } else {
        part?.reattach();
        if (this.blocks.has(target)) {
          newBlocks.push(target);
        }
      }
    }
    if (newBlocks.length > 0) {
      newBlocks.forEach((block) => this.blocks.get(block)?.detectChanges());
      this.build(
        new Map([...this.rows].filter(([row]) => newBlocks.some((block) => block.contains(row)))),
      );
    }
  }

  private build(parts: Map<Element, NearPart>): void {
    const farParts = new Set([...parts.keys()].filter((element) => !isNear(element)));
    for (const [element, part] of parts) {
      if (!farParts.has(element)) {
        part.reattach();
        part.detectChanges();
      }
    }
    if (farParts.size > 0) {
      this.observer ??= this.createObserver();
      // Rows that are built stay so, and blocks leave the page again.
      const watched = parts === this.blocks ? [...parts.keys()] : farParts;
      watched.forEach((element) => this.observer?.observe(element));
    }
  }

  /** Makes the list about as long as it will be once every row is built. */
  private reserveSpace(): void {
    const builtRow = [...this.rows.keys()].find((row) => row.childElementCount > 0);
    if (builtRow) {
      this.hasReservedSpace = true;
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
