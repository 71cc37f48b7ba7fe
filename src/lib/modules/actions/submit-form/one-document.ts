import { concatMap, defer, ReplaySubject, take, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';

interface Submission {
  /** Tells of the row as soon as it is there, and of the document when it is complete. */
  create(announce: (document: StoredDocument) => void): Observable<StoredDocument>;
  update(document: StoredDocument): Observable<StoredDocument>;
}

/** The documents of forms that make only one in each table, by the record that the form began with. */
const documentsOfForms = new WeakMap<DocumentRecord, Map<string, ReplaySubject<StoredDocument>>>();

/**
 * For a form that saves by itself: a "Save" in it goes on with the same document, whichever came first.
 * In any other form each "Save" makes a new one, since people enter several in a row.
 */
export function makeOneDocument(baseDocument: DocumentRecord): void {
  documentsOfForms.set(baseDocument, new Map());
}

/** Creates the document, or updates the one that the form has made or is about to complete. */
export function goOnWithOneDocument(
  baseDocument: DocumentRecord,
  table: string,
  submission: Submission,
): Observable<StoredDocument> {
  return defer(() => {
    const documents = documentsOfForms.get(baseDocument);
    const begun = documents?.get(table);
    if (begun) {
      return begun.pipe(
        take(1),
        concatMap((document) => submission.update(document)),
      );
    }
    const document = new ReplaySubject<StoredDocument>(1);
    documents?.set(table, document);
    return submission
      .create((row) => document.next(row))
      .pipe(
        tap({
          error: (error) => {
            documents?.delete(table);
            document.error(error);
          },
        }),
      );
  });
}
