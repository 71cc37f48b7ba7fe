import { HttpClient, HttpHeaders, HttpParams, HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, defer, forkJoin, map, of, switchMap, tap } from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import type { DocumentRecord } from '#lib/documents/document-types';
import { currentValue } from '#lib/shared/utils/current-value';
import { parseJson } from '#lib/shared/utils/parse-json';
import { HeadersService } from './headers.service';
import type { Credentials } from './headers.service';
import { receive } from './receive';
import { receiveFile } from './receive-file';
import { explainRedirection, getRedirect, readWithSecret } from './secret-header';
import { TimeStampService } from './time-stamp.service';

/** User name and password, each from a stream that gives it at every subscription. */
export type CredentialSources = {
  [Name in keyof Credentials]: Observable<Credentials[Name]>;
};

export interface QueryParameter {
  key: string;
  value: string | number | boolean;
}

/**
 * The requests to the project's back end that both builds send alike. Each is sent when its stream
 * is listened to; a failure is logged, without what was sent, and passed on.
 */
export class QueryCommonService {
  /** Emits the credentials of the next requests. The last one who set them decides for everybody. */
  credentials?: Observable<Credentials>;
  /** Emits the cloud token of a chain of requests that has its own. */
  cloudToken?: Observable<string>;

  protected readonly http = inject(HttpClient);
  private readonly headersService = inject(HeadersService);
  private readonly timeStampService = inject(TimeStampService);

  setCredentials({ userName, password }: CredentialSources): void {
    this.credentials = forkJoin({
      userName: userName.pipe(currentValue()),
      password: password.pipe(currentValue()),
    });
  }

  /** The same client for a chain of requests whose credentials nobody else may change. */
  withCredentials(credentials: Credentials): this {
    const client = Object.create(this) as this;
    client.credentials = of(credentials);
    return client;
  }

  get<Answer = unknown>(url: string, parameters: QueryParameter[] = []): Observable<Answer> {
    const encodedUrl = encodeURI(url);
    const params = parameters.reduce(
      (all, { key, value }) => all.append(key, value),
      new HttpParams(),
    );
    return this.getHeaders().pipe(
      switchMap((headers) =>
        this.read<string>(
          new HttpRequest('GET', encodedUrl, { headers, params, responseType: 'text' }),
        ),
      ),
      map((reply) => parseReply<Answer>(reply)),
      logFailure(`SYNCHRO : GET ERROR on url  ${encodedUrl}`),
    );
  }

  post<Answer = unknown>(url: string, document: DocumentRecord): Observable<Answer> {
    return this.sendJson<Answer>('POST', url, document).pipe(
      logFailure(`SYNCHRO : POST ERROR on url  ${url}`),
    );
  }

  put<Answer = unknown>(
    url: string,
    id: string | number,
    document: DocumentRecord,
  ): Observable<Answer> {
    const completedUrl = completeUrl(url, id);
    return this.sendJson<Answer>('PUT', completedUrl, document).pipe(
      logFailure(`SYNCHRO : PUT ERROR on url  ${completedUrl}`),
    );
  }

  postMultipart<Answer = unknown>(url: string, document: DocumentRecord): Observable<Answer> {
    return this.sendMultipart(url, document).pipe(
      logFailure(`SYNCHRO : POST MULTIPART ERROR on url ${url}`),
      map((reply) => {
        try {
          return parseReply<Answer>(reply);
        } catch (error) {
          console.error('Error during response parsing', error);
          throw error;
        }
      }),
    );
  }

  /** Sends a changed document, with the method POST as for a new one. */
  putMultipart<Answer = unknown>(
    url: string,
    id: string | number,
    document: DocumentRecord,
  ): Observable<Answer> {
    const completedUrl = completeUrl(url, id);
    console.log('putMultipart', completedUrl);
    return this.sendMultipart(completedUrl, document).pipe(
      map((reply) => parseReply<Answer>(reply)),
      logFailure(`SYNCHRO : PUT ERROR on url  ${completedUrl}`),
    );
  }

  /** Sends the document in parts, and emits the reply as a value or as JSON text. */
  protected bghttpPost(
    _url: string,
    _document: DocumentRecord,
    _headers: HttpHeaders,
  ): Observable<unknown> {
    throw new Error('Should be defined in children');
  }

  /** Emits the headers for the credentials of this moment. */
  protected getHeaders(): Observable<HttpHeaders> {
    const { cloudToken, credentials } = this;
    return defer(() => this.headersService.getHeaders(credentials, cloudToken));
  }

  /** Emits the content of a file, with the headers of the back end only when they are wanted. */
  protected download(url: string, withHeaders: boolean): Observable<Blob> {
    return (withHeaders ? this.getHeaders() : of(new HttpHeaders())).pipe(
      map((headers) => headers.set('Accept', '*/*')),
      switchMap((headers) => readWithSecret(new HttpRequest('GET', url, { headers }), receiveFile)),
    );
  }

  private read<Answer>(request: HttpRequest<unknown>): Observable<Answer> {
    return readWithSecret(request, (each) => receive<Answer>(this.http, each));
  }

  private sendJson<Answer>(
    method: 'POST' | 'PUT',
    url: string,
    document: DocumentRecord,
  ): Observable<Answer> {
    const body = this.timeStampService.retimeDocbeforeSendOnWeb(document);
    return this.getHeaders().pipe(
      switchMap((headers) =>
        this.http.request<Answer>(method, url, { headers, body, redirect: getRedirect(headers) }),
      ),
      catchError(explainRedirection),
    );
  }

  private sendMultipart(url: string, document: DocumentRecord): Observable<unknown> {
    const retimed = this.timeStampService.retimeDocbeforeSendOnWeb(document);
    return this.getHeaders().pipe(
      // The browser names the type, since only it knows the boundary between the parts.
      map((headers) => headers.delete('Content-Type')),
      switchMap((headers) => this.bghttpPost(url, retimed, headers)),
    );
  }
}

/** Writes to the log what went wrong, but nothing of what was sent or received. */
export function logFailure<Value>(beginning: string): MonoTypeOperatorFunction<Value> {
  return tap({
    error: ({ status, message }: { status?: number; message?: string }) =>
      console.error(`${beginning} : ${status ?? ''} ${message ?? ''}`),
  });
}

function completeUrl(url: string, id: string | number): string {
  return url.endsWith('/') ? url + encodeURIComponent(id) : url;
}

/** Who takes a document may have nothing to say about it. What can't be read stays out of the failure. */
function parseReply<Answer>(reply: unknown): Answer {
  try {
    return (typeof reply === 'string' ? parseJson(reply || 'null') : reply) as Answer;
  } catch {
    throw new Error('The reply is no JSON');
  }
}
