import { concatMap, endWith, from, ignoreElements } from 'rxjs';
import type { Observable } from 'rxjs';

/** Works on the document item by item, each after the one before is done, then emits the document. */
export function inTurn<Document, Item>(
  document: Document,
  items: Item[],
  work: (item: Item) => Observable<unknown>,
): Observable<Document> {
  return from(items).pipe(
    concatMap((item) => work(item)),
    ignoreElements(),
    endWith(document),
  );
}
