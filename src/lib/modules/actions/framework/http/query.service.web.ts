import { HttpErrorResponse } from '@angular/common/http';
import type { HttpHeaders } from '@angular/common/http';
import { inject, Injectable, Injector } from '@angular/core';
import { from, map, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { DocumentRecord } from '#lib/documents/document-types';
import { platform } from '#platform';
import { logFailure, QueryCommonService } from './query.service.common';
import { getRedirect } from './secret-header';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    queryService: QueryService;
  }
}

/** What all requests for JSON accept. */
const JSON_FIRST = 'application/json, text/plain, */*';

/** Talks to the project's back end. */
@Injectable({ providedIn: 'root' })
export class QueryService extends QueryCommonService {
  private readonly injector = inject(Injector);

  /** Emits the content of the file. A browser has no path to write it to. */
  getFile(url: string, destinationPath?: string | null, withHeaders = false): Observable<Blob> {
    if (destinationPath) {
      throw new Error('destFilepath only used on mobile');
    }
    return this.download(url, withHeaders).pipe(
      logFailure(`SYNCHRO : GET FILE ERROR on url  ${url}`),
    );
  }

  protected override bghttpPost(
    url: string,
    document: DocumentRecord,
    headers: HttpHeaders,
  ): Observable<unknown> {
    // Without a wish, some back ends answer in another format than to all other requests.
    const all = headers.has('Accept') ? headers : headers.set('Accept', JSON_FIRST);
    const headerTexts = all.keys().map((name) => [name, all.getAll(name)?.join(', ') ?? '']);
    // Only a synchronisation sends documents with their files.
    return from(import('./multip-part.service.web')).pipe(
      switchMap(({ MultipPartService }) => {
        const body = this.injector.get(MultipPartService).prepareMultipartPost(document);
        return platform.sendForm(url, Object.fromEntries(headerTexts), body, getRedirect(headers));
      }),
      map(({ status, text }) => {
        if (status < 200 || status >= 300) {
          throw new HttpErrorResponse({ status, url });
        }
        return text;
      }),
    );
  }
}
