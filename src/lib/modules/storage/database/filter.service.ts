import { Injectable } from '@angular/core';
import { defaultIfEmpty, defer, forkJoin, map, of, switchMap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { ANY_VALUE } from '#lib/documents/document-types';
import type { DocumentFilter, DocumentRecord } from '#lib/documents/document-types';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';

/** Applies the filters that take the document in hand, which the database can't. */
@Injectable({ providedIn: 'root' })
export class FilterService {
  /** Emits the documents that pass every filter, in their order. */
  filterDocument<Document extends DocumentRecord>(
    documents: Document[],
    filters: DocumentFilter[],
    context: object,
  ): Observable<Document[]> {
    if (filters.length === 0 || documents.length === 0) {
      return of(documents);
    }
    return defer(() => {
      const contextText = toJson(context);
      return forkJoin(
        documents.map((document) =>
          this.passesAll(document, filters, { ...JSON.parse(contextText), document }),
        ),
      );
    }).pipe(map((passes) => documents.filter((_, index) => passes[index])));
  }

  /** The last value tells whether the document passes every filter. */
  resolveFilters(
    document: DocumentRecord,
    filters: DocumentFilter[],
    context: object,
  ): Observable<boolean> {
    return defer(() =>
      this.passesAll(document, filters, { ...JSON.parse(toJson(context)), document }),
    );
  }

  /** Emits whether the document passes, again whenever the key or the value changes. */
  resolveFilter(
    document: DocumentRecord,
    filter: DocumentFilter,
    evaluationContext: object,
  ): Observable<boolean> {
    return getKey(filter, evaluationContext).pipe(
      map((key) => (filter.evalKey ? key : getMember(document, String(key)))),
      switchMap((tested) =>
        getValue(filter, evaluationContext).pipe(map((value) => passes(tested, value, filter))),
      ),
    );
  }

  /** Asks a filter only when the document passed those before it. */
  private passesAll(
    document: DocumentRecord,
    filters: DocumentFilter[],
    evaluationContext: object,
  ): Observable<boolean> {
    return withoutDismissed(filters)
      .reduce(
        (passed, filter) =>
          passed.pipe(
            switchMap((hasPassed) =>
              hasPassed ? this.resolveFilter(document, filter, evaluationContext) : of(false),
            ),
          ),
        of(true),
      )
      .pipe(defaultIfEmpty(false));
  }
}

function getKey(filter: DocumentFilter, context: object): Observable<unknown> {
  const expression = filter.evalKey || filter.evalKeyWithoutDocument;
  if (expression) {
    return evaluate(expression, context);
  }
  return filter.key
    ? of(filter.key)
    : throwError(() => new Error('should have evalKey, evalKeyWithoutDocument or key'));
}

function getValue(filter: DocumentFilter, context: object): Observable<unknown> {
  const expression = filter.evalValue || filter.evalValueWithoutDocument;
  if (expression) {
    return evaluate(expression, context);
  }
  return filter.value === undefined
    ? throwError(() => new Error('should have evalValue, evalValueWithoutDocument or value'))
    : of(filter.value);
}

function evaluate(expression: string, context: object): Observable<unknown> {
  return StaticServiceAccessor.getService('evalService').getValue(expression, context);
}

/** A related document is a member: "customer__name" leads to its name. */
function getMember(document: DocumentRecord, key: string): unknown {
  return key in document
    ? document[key]
    : key
        .split('__')
        .reduce<unknown>((record, name) => (record as DocumentRecord | null)?.[name], document);
}

function passes(tested: unknown, value: unknown, { valueAsLike }: DocumentFilter): boolean {
  if (valueAsLike) {
    return toUpperText(tested ?? '').includes(toUpperText(value));
  }
  if (value === ANY_VALUE) {
    return tested !== null && tested !== undefined;
  }
  return isSame(tested, value) || (Array.isArray(value) && value.includes(tested));
}

function isSame(tested: unknown, value: unknown): boolean {
  if (typeof tested === 'boolean') {
    // The designer's form makes a text of what is typed.
    return String(tested) === String(value);
  }
  // A column holds yes and no as numbers.
  return tested === (typeof value === 'boolean' ? Number(value) : value);
}

function toUpperText(value: unknown): string {
  return String(value).toUpperCase();
}

/** A run's context holds the view container that the run began in, which has no JSON form. */
function toJson(context: object): string {
  return JSON.stringify(context, (key, value) => (key === 'OriginVcRef' ? undefined : value));
}
