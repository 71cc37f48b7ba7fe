import { HttpEventType, HttpResponse } from '@angular/common/http';
import type { HttpClient, HttpRequest } from '@angular/common/http';
import { filter, ignoreElements, map, Subject, takeUntil, tap, timeout } from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';

/** A browser sends few requests at once, so one may wait long while answers to others arrive. */
const arrivals = new Subject<void>();

/** Emits the body of the answer. */
export function receive<Body>(http: HttpClient, request: HttpRequest<unknown>): Observable<Body> {
  return receiveResponse<Body>(http, request).pipe(map(({ body }) => body as Body));
}

/**
 * Emits the whole answer. Fails after a long silence, since a lost connection may never say so.
 * Tells meanwhile how much of the request has been sent, from 0 to 1.
 */
export function receiveResponse<Body>(
  http: HttpClient,
  request: HttpRequest<unknown>,
  onSent?: (share: number) => void,
): Observable<HttpResponse<Body>> {
  return http.request<Body>(request.clone({ reportProgress: true })).pipe(
    tap((event) => {
      arrivals.next();
      if (event.type === HttpEventType.UploadProgress && event.total) {
        onSent?.(event.loaded / event.total);
      }
    }),
    failAfterSilence(TIMERS.longestSilence),
    filter((event) => event instanceof HttpResponse),
  );
}

/** Fails once nothing has arrived from anywhere for so many milliseconds. */
export function failAfterSilence<Value>(milliseconds: number): MonoTypeOperatorFunction<Value> {
  return takeUntil(arrivals.pipe(timeout({ each: milliseconds }), ignoreElements()));
}
