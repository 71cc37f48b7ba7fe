import { Location } from '@angular/common';
import { EnvironmentInjector, Injectable, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { formatPath, parsePath } from './address';
import { RouteFinder } from './routes';
import type { Shown } from './routes';

export interface NavigationExtras {
  /** The address takes the place of the one before in the history of the browser. */
  replaceUrl?: boolean;
  /** The browser keeps its address. */
  skipLocationChange?: boolean;
  /** For those who listen. */
  info?: unknown;
}

/** What the browser keeps with an address. Others add members of their own. */
interface AddressState {
  navigationId: number;
}

export class NavigationStart {
  constructor(
    readonly id: number,
    readonly url: string,
    /** On the browser's own way back and forth: what was kept with the address. */
    readonly restoredState: AddressState | null,
  ) {}
}

/** Where components stand that an address shows. */
export interface Outlet {
  show(): void;
}

/** Leads from page to page. It does what this application asks of Angular's router, and no more. */
@Injectable({ providedIn: 'root' })
export class Router {
  readonly events = new Subject<NavigationStart>();
  /** From the outermost component on; each has an outlet for the next. */
  shown: Shown[] = [];
  readonly outlets = new Set<Outlet>();

  private readonly location = inject(Location);
  private readonly finder = new RouteFinder(inject(EnvironmentInjector));
  private shownUrl = '';
  private count = 0;
  private extras: NavigationExtras | null = null;

  get url(): string {
    return this.shownUrl || '/';
  }

  /** Opens what the browser's address names, now and whenever the user goes back or forth. */
  initialNavigation(): void {
    history.scrollRestoration = 'manual';
    this.location.subscribe(({ type, url = '', state }) => {
      if (type === 'popstate') {
        // The browser has to end its own step first.
        setTimeout(() => this.followBrowser(url, state));
      }
    });
    if (this.count === 0) {
      this.followBrowser(this.location.path(), this.location.getState());
    }
  }

  /** Each text is one part of the address. Only the first may hold several. */
  navigate([first, ...others]: unknown[], extras?: NavigationExtras): Promise<boolean> {
    const path = String(first).split('/').filter(Boolean);
    return this.open([...path, ...others.map(String)], extras);
  }

  navigateByUrl(url: string, extras?: NavigationExtras): Promise<boolean> {
    return this.open(parsePath(url), extras);
  }

  currentNavigation(): { extras: NavigationExtras } | null {
    return this.extras && { extras: this.extras };
  }

  parseUrl(url: string): { root: { children: Record<string, { segments: { path: string }[] }> } } {
    const segments = parsePath(url).map((path) => ({ path }));
    return { root: { children: segments.length > 0 ? { primary: { segments } } : {} } };
  }

  private followBrowser(url: string, kept: unknown): void {
    const state = kept as AddressState | null;
    void this.open(parsePath(url), { replaceUrl: true }, state?.navigationId ? state : null);
  }

  /** Answers whether the address was opened. It is not when it is shown already, or left meanwhile. */
  private async open(
    path: string[],
    extras: NavigationExtras = {},
    restoredState: AddressState | null = null,
  ): Promise<boolean> {
    const id = ++this.count;
    const url = formatPath(path);
    const isShown = url === this.shownUrl;
    this.extras = isShown ? null : extras;
    if (isShown) {
      return false;
    }
    this.events.next(new NavigationStart(id, url, restoredState));
    const destination = await this.finder.find(path);
    if (id !== this.count) {
      return false;
    }
    this.extras = null;
    if (!destination) {
      throw new Error(`Nothing is to be found at ${url}`);
    }
    this.shownUrl = formatPath(destination.path);
    this.shown = destination.shown;
    if (!extras.skipLocationChange) {
      this.writeAddress({ ...restoredState, navigationId: id }, extras.replaceUrl);
    }
    // An outlet goes with the component that it stands in.
    this.outlets.forEach((outlet) => outlet.show());
    scrollTo({ left: 0, top: 0, behavior: 'instant' });
    return true;
  }

  private writeAddress(state: AddressState, replaceUrl = false): void {
    if (replaceUrl || this.location.isCurrentPathEqualTo(this.shownUrl)) {
      this.location.replaceState(this.shownUrl, '', state);
    } else {
      this.location.go(this.shownUrl, '', state);
    }
  }
}
