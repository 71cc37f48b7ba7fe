import { catchError, defer, from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import type { StoredPage } from '#lib/documents/config-document';
import { StaticDecoder } from './static-decoder';

/**
 * Makes a stored page ready to be shown, and emits it in the same turn. It may be made for a newer player: then, it
 * comes later and without what this one does not know. Fails when that does not help.
 */
export function decodePage(storedPage: StoredPage): Observable<PageBaseDefinition> {
  const decode = (page: StoredPage) =>
    StaticDecoder.configDecodeRec<PageBaseDefinition>(page, true);
  return defer(() => of(decode(storedPage))).pipe(
    catchError((error: unknown) =>
      from(import('./known-part')).pipe(
        map(({ takeKnownPart }) => decode(takeKnownPart(storedPage, error))),
      ),
    ),
  );
}
