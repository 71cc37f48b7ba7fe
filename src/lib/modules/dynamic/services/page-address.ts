import type { Router } from '@angular/router';

const PAGE_ADDRESS = ['main', 'dynamic-page'];

/** Opens a configured page. Its route is taken as it stands, blanks, accents and slashes included. */
export function openPage(router: Router, route: string): Promise<boolean> {
  return router.navigate([...PAGE_ADDRESS, route]);
}

/** Whether the address is that of the configured page. */
export function isPageShown(router: Router, route: string): boolean {
  const { primary } = router.parseUrl(router.url).root.children;
  const address = primary?.segments.map(({ path }) => path) ?? [];
  return address.join('\n') === [...PAGE_ADDRESS, route].join('\n');
}
