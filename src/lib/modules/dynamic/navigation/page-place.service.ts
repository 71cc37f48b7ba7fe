import { Injectable, NgZone, afterEveryRender, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { ScrollPlace } from './scroll-place';

/**
 * Shows a page where it was left when the user comes back to it. Its content may arrive late and grow,
 * so the page is held at its place until the user scrolls or presses.
 */
@Injectable({ providedIn: 'root' })
export class PagePlaceService {
  /** Of each page that was left, by its data. */
  private readonly places = new WeakMap<Partial<PageData>, ScrollPlace[]>();
  private readonly scrolledAreas = new Set<Element>();
  private pageData: Partial<PageData> = {};
  private nextPlaces: ScrollPlace[] = [];
  private heldPlaces: ScrollPlace[] = [];
  /** There once the user scrolls: the first page opens without it. */
  private scrollPlaces?: typeof import('./scroll-place');

  constructor() {
    const listen = (type: string) =>
      fromEvent(document, type, { capture: true, passive: true }).pipe(takeUntilDestroyed());
    // No screen has to follow these.
    inject(NgZone).runOutsideAngular(() => {
      listen('scroll').subscribe(({ target }) => this.followScroll(target as Document | Element));
      merge(listen('pointerdown'), listen('keydown')).subscribe(() => (this.heldPlaces = []));
    });
    afterEveryRender({ mixedReadWrite: () => this.hold() });
  }

  /** Called while the page is still there. On the way back, `returnsTo` is the data that the next one had. */
  leavePage(returnsTo?: Partial<PageData>): void {
    this.places.set(this.pageData, this.readPlaces());
    this.pageData = {};
    this.heldPlaces = [];
    this.nextPlaces = (returnsTo && this.places.get(returnsTo)) ?? [];
  }

  showPage(pageData: Partial<PageData>): void {
    this.pageData = pageData;
    this.heldPlaces = this.nextPlaces;
  }

  /** Brings a page that was returned to as near to its place as what it shows by now allows. */
  hold(): void {
    this.heldPlaces.forEach((place) => place.restore());
  }

  private readPlaces(): ScrollPlace[] {
    const { scrollPlaces } = this;
    const places = [...this.scrolledAreas]
      .filter(({ scrollLeft, scrollTop }) => scrollLeft || scrollTop)
      .flatMap((area) => (scrollPlaces ? new scrollPlaces.ScrollPlace(area) : []));
    this.scrolledAreas.clear();
    // What stands at the edge of an outer area may be in an inner one, which then has to be right.
    return places.sort((one, other) => other.depth - one.depth);
  }

  private followScroll(target: Document | Element): void {
    const area = target instanceof Document ? target.documentElement : target;
    this.scrolledAreas.add(area);
    if (!this.scrollPlaces) {
      void import('./scroll-place').then((module) => (this.scrollPlaces = module));
    }
    if (this.heldPlaces.some((place) => place.wasLeft(area))) {
      this.heldPlaces = [];
    }
  }
}
