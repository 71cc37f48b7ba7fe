import type { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { filter, map, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Context, PageData } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { decodePage } from '#lib/config-management/model/decoder/decode-page';
import { loadKinds } from '#lib/config-management/model/decoder/load-kinds';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { getVisit } from './visit';

/** What the component of a modal or drawer page receives. */
export interface OverlayPageData {
  page: PageBaseDefinition;
  /** Empty: such a page was handed nothing. */
  pageData: PageData;
  currentRoute: string;
  forceModalHeight?: string | null;
  /** What has opened it. */
  run: Context;
}

/** Once all are closed, the way back is that of the page again, however they were closed. */
export function forgetWhenClosed(
  closed: Observable<unknown>,
  transferService: TransferService,
): void {
  closed.subscribe(() => {
    const isDrawerOpen = Config.IS_WEB && transferService.closeDrawer.observed;
    if (!transferService.closeModal.observed && !isDrawerOpen) {
      StaticConfig.currentPageSpecial.next(null);
    }
  });
}

/**
 * Decodes a copy of a configured page to show it over the current one, and emits it when its kinds are there,
 * unless the user has gone on.
 */
export function openOverlayPage({
  route,
  evalRoute,
}: {
  route: string | null;
  evalRoute: string | null;
}): Observable<PageBaseDefinition> {
  if (evalRoute) {
    throw new Error('EvalRoute not managed yet');
  }
  const storedPage = StaticConfig.pagesRow.find(({ object }) => object.route === route);
  if (!storedPage) {
    throw new Error(`There is no page "${route}" to open`);
  }
  const visit = getVisit();
  return loadKinds(storedPage).pipe(
    switchMap(() => decodePage(storedPage)),
    filter(() => visit === getVisit()),
    map((page) => Object.assign(page, { pageType: 'PageModal' })),
  );
}
