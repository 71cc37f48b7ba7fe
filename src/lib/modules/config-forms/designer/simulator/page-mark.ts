import { Injectable, NgZone, afterEveryRender, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { filter } from 'rxjs';
import { LOADING_PAGE } from '#lib/config-management/loading/config-reload.service';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ScrollPlace } from '#lib/dynamic/navigation/scroll-place';
import { SimulatedPage } from './simulated-page';

/** How high the name above a marked element is. */
const NAME_HEIGHT = 15;
/** Less of an element, in pixels, goes unnoticed at the edge of the phone. */
const NOTICED_HEIGHT = 40;

/** Marks the element in hand on the page, and keeps the page at its place when an edit draws it again. */
@Injectable()
export class PageMark {
  /** The frame around the element, with its name. */
  frame?: HTMLElement;
  /** The element on the page. */
  host?: Element;

  private readonly zone = inject(NgZone);
  private readonly page = inject(SimulatedPage);
  private emulator?: HTMLElement;
  private markedId?: string;
  /** Where the page was, until the user goes somewhere else on it. */
  private place?: ScrollPlace;

  constructor() {
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationStart),
        takeUntilDestroyed(),
      )
      .subscribe(({ url }) => this.keepPlace(url));
    afterEveryRender({ mixedReadWrite: () => this.show() });
  }

  follow(emulator: HTMLElement): void {
    this.emulator = emulator;
    const listen = (type: string, listener: () => void) =>
      emulator.addEventListener(type, listener, { capture: true, passive: true });
    // No other part of the designer has to follow these.
    this.zone.runOutsideAngular(() => {
      listen('wheel', () => (this.place = undefined));
      listen('pointerdown', () => (this.place = undefined));
      listen('scroll', () => this.followScroll(emulator));
      // A picture moves what stands below it.
      listen('load', () => this.show());
    });
  }

  /** The element was pressed. In a list the mark stands on the first row, wherever that was. */
  stayAt(id: string): void {
    this.markedId = id;
  }

  private show(): void {
    this.place?.restore();
    const { emulator, frame } = this;
    if (!emulator || !frame) {
      return;
    }
    const id = StaticOnlineConfig.focusedElement?.value.raw?.object.id;
    this.host = id ? this.page.findHost(emulator, id) : undefined;
    frame.hidden = !this.host;
    if (id && this.host) {
      this.bringIntoView(this.host, id, emulator);
      const area = emulator.getBoundingClientRect();
      const { left, top, width, height } = this.host.getBoundingClientRect();
      const name = frame.firstElementChild;
      // A text that changes anywhere ends what a browser takes back at once in the field in hand.
      if (name && name.textContent !== id) {
        name.textContent = id;
      }
      frame.classList.toggle('is-first', top - area.top < NAME_HEIGHT);
      const inheritData = this.page.pieceOf(this.host)?.inheritData;
      frame.classList.toggle('is-target', !!inheritData?.origin);
      frame.classList.toggle('is-origin', !!inheritData?.isOrigin);
      frame.style.cssText = `left: ${left - area.left}px; top: ${top - area.top}px; width: ${width}px; height: ${height}px`;
    }
  }

  /** What was added, pasted or chosen in the workspace may stand further down. */
  private bringIntoView(host: Element, id: string, emulator: HTMLElement): void {
    if (id === this.markedId) {
      return;
    }
    this.markedId = id;
    const area = emulator.getBoundingClientRect();
    const { top, bottom, height } = host.getBoundingClientRect();
    const seenHeight = Math.min(bottom, area.bottom) - Math.max(top, area.top);
    if (seenHeight < Math.min(height, NOTICED_HEIGHT)) {
      this.place = undefined;
      // Only the phone scrolls: in a narrow window it stands below the form, which stays in view.
      const surroundings = emulator.closest('.window');
      const scrolled = surroundings?.scrollTop ?? 0;
      host.scrollIntoView({ block: 'center' });
      surroundings?.scrollTo(0, scrolled);
    }
  }

  /** The keyboard scrolls, too, and so does what is dragged to the edge. */
  private followScroll(emulator: HTMLElement): void {
    if (this.place?.wasLeft(emulator)) {
      this.place = undefined;
    }
    this.show();
  }

  /** Every edit draws the page again, by way of the loading page. */
  private keepPlace(url: string): void {
    if (url === LOADING_PAGE && this.emulator) {
      this.place = new ScrollPlace(this.emulator);
    }
  }
}
