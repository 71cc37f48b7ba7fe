import { HttpClient, HttpParams, HttpRequest } from '@angular/common/http';
import type { HttpErrorResponse, HttpResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, map, switchMap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { receiveResponse } from '#lib/actions/framework/http/receive';
import { ConnectionService } from './connection.service';

export interface RequestOptions {
  params?: Record<string, string | number>;
  body?: unknown;
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** Sends the requests that only a signed-in designer may make, each again when his token was too old. */
@Injectable({ providedIn: 'root' })
export class ConfigHttpService {
  private readonly http = inject(HttpClient);
  private readonly connection = inject(ConnectionService);

  get<Answer>(url: string, options?: RequestOptions): Observable<Answer> {
    return this.send<Answer>('GET', url, options).pipe(map(bodyOf));
  }

  post<Answer>(url: string, body: unknown, onSent?: (share: number) => void): Observable<Answer> {
    return this.send<Answer>('POST', url, { body }, onSent).pipe(map(bodyOf));
  }

  put<Answer>(url: string, body: unknown): Observable<Answer> {
    return this.send<Answer>('PUT', url, { body }).pipe(map(bodyOf));
  }

  /** Emits the whole answer. */
  delete(url: string, options?: RequestOptions): Observable<HttpResponse<unknown>> {
    return this.send('DELETE', url, options);
  }

  private send<Answer>(
    method: Method,
    url: string,
    { params, body }: RequestOptions = {},
    onSent?: (share: number) => void,
  ): Observable<HttpResponse<Answer>> {
    const attempt = defer(() =>
      receiveResponse<Answer>(
        this.http,
        new HttpRequest<unknown>(method, url, body ?? null, {
          headers: this.connection.getConfigAccessHeaders(),
          params: new HttpParams({ fromObject: params }),
        }),
        onSent,
      ),
    );
    return attempt.pipe(
      catchError((failure: Partial<HttpErrorResponse>) => {
        console.log('=== Catch Error Execute HTTP ===', failure);
        // A browser hides the answer of a server that refuses the request before it says who may ask. A good
        // answer fails when it has broken off on its way.
        const mayGoBetter = Number(failure.status) < 300 || failure.status === 401;
        return mayGoBetter
          ? this.connection.renewSession().pipe(switchMap(() => attempt))
          : throwError(() => failure);
      }),
    );
  }
}

function bodyOf<Answer>({ body }: HttpResponse<Answer>): Answer {
  return body as Answer;
}
