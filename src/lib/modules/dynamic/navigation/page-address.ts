import type { Router } from '@angular/router';
import { Subject, defer, filter, map, race, take, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Newcomer } from '#lib/config-management/model/state/newcomer';
import { Workplace } from '#lib/config-management/model/state/workplace';
import { beginVisit } from '#lib/actions/framework/visit';

const PAGE_ADDRESS = ['main', 'dynamic-page'];

/** The requests for a page are numbered in the order in which they were made. */
let requestCount = 0;
const openedRequests = new Subject<number>();

/**
 * Opens a configured page. Its route is taken as it stands, blanks, accents and slashes included.
 * On the way back, `returnsTo` is the data that the page had.
 */
export function openPage(router: Router, route: string, returnsTo?: object): Promise<boolean> {
  Newcomer.settle();
  return Workplace.leave(() => router.navigate([...PAGE_ADDRESS, route], { info: returnsTo }));
}

/** Opens a page in place of the address on screen, so that a browser's way back does not lead there. */
export function redirectToPage(router: Router, route: string): Promise<boolean> {
  return router.navigate([...PAGE_ADDRESS, route], { replaceUrl: true });
}

/** Has the router forget the page on screen, which stays, so that the next request loads it again. */
export function forgetPage(router: Router): Promise<boolean> {
  return router.navigate([...PAGE_ADDRESS, 'force_reload'], { skipLocationChange: true });
}

/**
 * Opens each page that the stream gives, and emits its route. A page that was asked for later and opens
 * first is not replaced any more: the stream is left, and null stands in its place.
 */
export function openPageWhenReady(
  router: Router,
  routes: Observable<string>,
  returnsTo?: object,
): Observable<string | null> {
  return defer(() => {
    const request = ++requestCount;
    beginVisit();
    const opened = routes.pipe(
      tap((route) => {
        void openPage(router, route, returnsTo);
        openedRequests.next(request);
      }),
    );
    const overtaken = openedRequests.pipe(
      filter((other) => other > request),
      take(1),
      map(() => null),
    );
    return race(opened, overtaken);
  });
}

/** The browser leads elsewhere by itself, or another part of the application does. Requests come too late now. */
export function noteOtherWay(url: string, isOfBrowser: boolean): void {
  if (isOfBrowser || !url.startsWith(`/${PAGE_ADDRESS.join('/')}/`)) {
    beginVisit();
    openedRequests.next(++requestCount);
  }
}

/** Whether the address is that of the configured page. */
export function isPageShown(router: Router, route: string): boolean {
  const { primary } = router.parseUrl(router.url).root.children;
  const address = primary?.segments.map(({ path }) => path) ?? [];
  return address.join('\n') === [...PAGE_ADDRESS, route].join('\n');
}
