import { HttpErrorResponse } from '@angular/common/http';
import type { HttpRequest } from '@angular/common/http';
import { Observable } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';
import { arrivals, failAfterSilence } from './receive';

/** How many bytes of the last file came in a millisecond. */
let pace = 0;

/**
 * Emits the content of a file, which the browser collects by itself: each piece that a page reads is copied there and
 * back. Fails as `receiveResponse` does.
 */
export function receiveFile(request: HttpRequest<unknown>): Observable<Blob> {
  return new Observable<Blob>((subscriber) => {
    const aborter = new AbortController();
    fetchFile(request, aborter.signal).then(
      (content) => {
        subscriber.next(content);
        subscriber.complete();
      },
      (error: unknown) => subscriber.error(error),
    );
    return () => aborter.abort();
  }).pipe(failAfterSilence(TIMERS.longestSilence));
}

async function fetchFile(
  { headers, redirect, urlWithParams: url }: HttpRequest<unknown>,
  signal: AbortSignal,
): Promise<Blob> {
  const texts = headers.keys().map((name) => [name, headers.getAll(name)?.join(',') ?? '']);
  try {
    const response = await fetch(url, { headers: Object.fromEntries(texts), redirect, signal });
    arrivals.next();
    if (!response.ok) {
      const { status, statusText, type: responseType } = response;
      throw new HttpErrorResponse({ status, statusText, responseType, url: response.url || url });
    }
    const content = await collect(response);
    arrivals.next();
    return content;
  } catch (error) {
    throw error instanceof TypeError ? new HttpErrorResponse({ error, status: 0, url }) : error;
  }
}

/** What may take long tells of each piece that arrives, lest it count as lost. */
async function collect(response: Response): Promise<Blob> {
  const start = performance.now();
  const expectedTime = Number(response.headers.get('content-length') ?? NaN) / pace;
  const isShort = expectedTime < TIMERS.longestSilence / 10;
  try {
    const content = await (isShort ? response : tellPieces(response)).blob();
    pace = content.size / (performance.now() - start);
    return content;
  } catch (error) {
    pace = 0;
    throw error;
  }
}

function tellPieces({ body, headers }: Response): Response {
  const pieces = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(piece, controller) {
      arrivals.next();
      controller.enqueue(piece);
    },
  });
  return new Response(body?.pipeThrough(pieces), { headers });
}
