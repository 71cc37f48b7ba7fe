import { HttpEventType, HttpResponse } from '@angular/common/http';
import type { HttpClient, HttpRequest } from '@angular/common/http';
import {
  AsyncSubject,
  defer,
  filter,
  ignoreElements,
  map,
  Subject,
  takeUntil,
  tap,
  timeout,
  TimeoutError,
} from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';

/** A browser sends few requests at once, so one may wait long while answers to others arrive. */
export const arrivals = new Subject<void>();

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

/** When a silent server was given up last. Belongs to the process: the phone's shell asks before the library. */
const holder = globalThis as { silentAt?: number };

/**
 * Waits only for a moment for a silent server, since the start can do without. The request goes on, and
 * what it brings too late is kept for the next start.
 */
export function waitLess<Value>(keep: (late: Value) => void): MonoTypeOperatorFunction<Value> {
  return (request) =>
    defer(() => {
      const answer = new AsyncSubject<Value>();
      request.subscribe(answer);
      const moment = TIMERS.startWithoutServer;
      const isSilent = performance.now() - (holder.silentAt ?? -moment) < moment;
      return answer.pipe(
        failAfterSilence(isSilent ? 0 : moment),
        tap({
          error: (failure) => {
            if (failure instanceof TimeoutError) {
              holder.silentAt = performance.now();
              answer.subscribe({ next: keep, error: () => undefined });
            }
          },
        }),
      );
    });
}
