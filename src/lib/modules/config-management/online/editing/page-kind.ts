import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { PageType } from '#lib/config-forms/definitions/page-base.definition';
import type { StoredPage } from '#lib/documents/config-document';

/** Makes a page one of another kind, which stands in several of its values. */
export function setPageKind(page: StoredPage, pageType: PageType): void {
  const kind = pageType === 'PageModal' ? 'PageBasic' : pageType;
  page.class = kind;
  Object.assign(page.object, {
    pageType,
    component: `${kind}Component`,
    id: ComponentUtils.generatePieceId(pageType),
  });
}
