import type { HttpHeaders } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { from, map, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import type { DocumentRecord } from '#lib/documents/document-types';
import { nextFileTime } from '#lib/storage/files/file-time';
import type { MobileFile } from '#lib/storage/files/media-value';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { platform } from '#platform';
import { MultipPartService } from './multip-part.service.phone';
import { logFailure, QueryCommonService } from './query.service.common';
import { getRedirect } from './secret-header';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    queryService: QueryService;
  }
}

/** The back end never learns the local name of a table, nor its own key from a phone. */
const UNSENT_PARTS = ['api_id', 'xxx_table'];

/** Talks to the project's back end. */
@Injectable({ providedIn: 'root' })
export class QueryService extends QueryCommonService {
  private readonly multipPartService = inject(MultipPartService);

  /** Emits the file once it is kept: at the path, or at one of its own when there is none. */
  getFile(
    url: string,
    destinationPath?: string | null,
    withHeaders?: boolean,
    kind?: 'file',
  ): Observable<MobileFile>;
  getFile(
    url: string,
    destinationPath: string | null | undefined,
    withHeaders: boolean,
    kind: 'image',
  ): Observable<ImageBitmap>;
  getFile(
    url: string,
    destinationPath?: string | null,
    withHeaders = false,
    kind = 'file',
  ): Observable<MobileFile | ImageBitmap> {
    const content = this.download(url, withHeaders && !!this.credentials);
    return kind === 'file'
      ? content.pipe(
          switchMap((blob) => keepFile(destinationPath || `downloads/${nextFileTime()}`, blob)),
        )
      : content.pipe(switchMap((blob) => createImageBitmap(blob)));
  }

  /** Emits the path of the video once it is kept. */
  downloadAndSaveVideo(url: string, fileName: string): Observable<string> {
    const { name } = FileManagerService.getMobileFileFromPath(fileName);
    return this.download(url, !!this.credentials).pipe(
      switchMap((video) => keepFile(`videos/${name}`, video)),
      map(({ path }) => path),
      logFailure('ERROR in downloading video'),
    );
  }

  protected override bghttpPost(
    url: string,
    document: DocumentRecord,
    headers: HttpHeaders,
  ): Observable<unknown> {
    const parts = this.multipPartService
      .prepareMultipartPost(document)
      .filter(({ name }) => !UNSENT_PARTS.includes(name));
    const request = {
      session: 'form-data-post-put',
      description: 'Multipart upload',
      url,
      redirect: getRedirect(headers),
      headers: Object.fromEntries(headers.keys().map((name) => [name, headers.get(name) ?? ''])),
    };
    return platform.uploads.post(request, parts).pipe(
      map((event) => {
        if (event.type === 'responded' && !tellsError(event.body, document)) {
          return event.body;
        }
        const failure = `PUT or POST Error on url ${url}`;
        // The values of the parts are documents of the user, and so may be the answer.
        const partNames = parts.map(({ name }) => name);
        console.error(failure, { ...event, body: undefined, partNames });
        throw new UploadFailure(`${failure} ${JSON.stringify(event)}`, event.status);
      }),
    );
  }
}

class UploadFailure extends Error {
  constructor(
    message: string,
    /** Of the answer, if one came. */
    readonly status?: number,
  ) {
    super(message);
  }
}

function keepFile(path: string, content: Blob): Observable<MobileFile> {
  return from(platform.files.write(path, content)).pipe(
    map(() => FileManagerService.getMobileFileFromPath(path)),
  );
}

/**
 * Some back ends report a failure in an answer that is otherwise good. Others answer with the document, which may have
 * columns of the same names.
 */
function tellsError(body = '', document: DocumentRecord): boolean {
  try {
    const answer = Object.entries((JSON.parse(body) ?? {}) as Record<string, unknown>);
    const { error, errors, status } = Object.fromEntries(
      answer.filter(([name, value]) => toText(value) !== toText(document[name])),
    );
    const hasErrors = !!errors && (typeof errors !== 'object' || Object.keys(errors).length > 0);
    return !!error || hasErrors || status === 'error';
  } catch {
    return false;
  }
}

function toText(value: unknown): string | undefined {
  return typeof value === 'string' ? value : JSON.stringify(value);
}
