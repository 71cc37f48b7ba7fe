import type { Injector } from '@angular/core';
import type { Observable } from 'rxjs';
import type { NamedFile } from '#lib/storage/files/media-value';
import { MediaService } from '#variant/storage/files/media.service';

/** Emits the content of a kept video or its web address; nothing for one that isn't kept. */
export function findVideo(
  file: NamedFile,
  injector: Injector,
): Observable<Blob | string | null | undefined> {
  return injector.get(MediaService).loadMedia(file);
}
