import { HttpErrorResponse, HttpParams } from '@angular/common/http';
import type { HttpHeaders, HttpRequest } from '@angular/common/http';
import { catchError, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

// A project may have user name and password sent in a header of its own. Where a redirection leads to another
// server, a browser takes away "Authorization", but no other header, and a page can't see where it leads.

/** How a request with these headers treats a redirection. */
export function getRedirect(headers: HttpHeaders): 'manual' | 'follow' {
  const { authenticationKey } = StaticConfig.globalConfigDecoded.apiHeader;
  return authenticationKey && headers.has(authenticationKey) ? 'manual' : 'follow';
}

/** Reads with the secret header, or without it where the address leads elsewhere: many stores do so. */
export function readWithSecret<Body>(
  request: HttpRequest<unknown>,
  read: (request: HttpRequest<unknown>) => Observable<Body>,
): Observable<Body> {
  const redirect = getRedirect(request.headers);
  if (redirect === 'follow') {
    return read(request);
  }
  const { authenticationKey } = StaticConfig.globalConfigDecoded.apiHeader;
  const headers = request.headers.delete(authenticationKey);
  return read(request.clone({ redirect })).pipe(
    catchError((failure: unknown) =>
      isRedirection(failure) ? read(request.clone({ headers })) : throwError(() => failure),
    ),
    catchError((failure: { status?: number; url?: string }) => {
      const { status = 0, url } = failure;
      return url && url !== request.urlWithParams && [401, 403].includes(status) && isNamed(url)
        ? read(request.clone({ url, params: new HttpParams(), redirect }))
        : throwError(() => failure);
    }),
  );
}

/** Says why a document did not leave. */
export function explainRedirection(failure: unknown): Observable<never> {
  return throwError(() =>
    isRedirection(failure) ? new Error('The server leads elsewhere with the document') : failure,
  );
}

function isRedirection(failure: unknown): boolean {
  return failure instanceof HttpErrorResponse && failure.responseType === 'opaqueredirect';
}

/** Whether the project itself names the server of an address. */
function isNamed(url: string): boolean {
  const named = JSON.stringify(StaticConfig.getWholeConfig()).match(/https?:\/\/[\w.:[\]-]+/g);
  const { origin } = new URL(url);
  return (named ?? []).some((each) => URL.canParse(each) && new URL(each).origin === origin);
}
