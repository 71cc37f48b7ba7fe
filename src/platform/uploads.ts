/*
 * Turns a request and its parts into a form, sends it through the function it was given, and
 * reports the outcome as one event. File parts are read from the store one after another, which
 * keeps the parts in their order.
 */
import { catchError, defer, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type {
  FileStore,
  SendForm,
  UploadEvent,
  UploadPart,
  UploadRequest,
  Uploads,
} from './platform';

/** Uploads through the browser, which reads the files while it sends them. */
export class BrowserUploads implements Uploads {
  constructor(
    private readonly files: FileStore,
    private readonly sendForm: SendForm,
  ) {}

  post(request: UploadRequest, parts: readonly UploadPart[]): Observable<UploadEvent> {
    // Nothing is read or sent before somebody subscribes, and each subscription sends anew. A
    // missing file or a failed request arrives as an event with a reason, not as an error of the
    // stream.
    return defer(() => this.send(request, parts)).pipe(
      catchError((error: unknown) => of({ type: 'error' as const, reason: String(error) })),
    );
  }

  private async send(
    { url, headers, redirect }: UploadRequest,
    parts: readonly UploadPart[],
  ): Promise<UploadEvent> {
    const body = new FormData();
    for (const part of parts) {
      if ('filename' in part) {
        // "a/b.jpg" becomes "b.jpg". Without a slash, lastIndexOf gives -1, so the slice starts at
        // 0 and keeps the whole name.
        const name = part.filename.slice(part.filename.lastIndexOf('/') + 1);
        body.append(part.name, await this.read(part.filename, part.mimeType), name);
      } else {
        body.append(part.name, part.value);
      }
    }
    const { status, text } = await this.sendForm(url, headers, body, redirect);
    const isTaken = status >= 200 && status < 300;
    return { type: isTaken ? 'responded' : 'error', status, body: text };
  }

  private async read(name: string, mimeType: string): Promise<Blob> {
    const content = await this.files.read(name);
    if (!content) {
      throw new Error(`There is no file ${name}`);
    }
    return new Blob([content], { type: mimeType });
  }
}
