import type { TranslateService } from '@ngx-translate/core';

// The French texts are the keys of their translations.
const NOTICES = {
  missing: "La page demandée (__route__) n'existe pas",
  broken: 'La page demandée (__route__) ne peut pas être affichée',
};

/** Says in the user's language what is wrong with a page. */
export function getPageNotice(
  problem: keyof typeof NOTICES,
  route: string,
  translateService: TranslateService,
): string {
  const text = translateService.instant(NOTICES[problem]) as string;
  return text.replace('__route__', () => route);
}
