/*
 * Asks the phone's file manager for the path of a kept video, under the function name that the web
 * build uses too, so that `VideoComponent` can call either.
 */
import type { Injector } from '@angular/core';
import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { getStoredName } from '#lib/storage/files/media-value';
import type { LocalFile, NamedFile } from '#lib/storage/files/media-value';
import { FileManagerService } from '#variant/storage/files/file-manager.service';

/** Emits where the page finds a kept video. */
export function findVideo(
  file: NamedFile & Partial<LocalFile>,
  injector: Injector,
): Observable<string> {
  // A file that names no origin is looked up in `media`.
  const { origin = 'media' } = file;
  return injector
    .get(FileManagerService)
    .getMediaPath({ fileName: getStoredName(file), origin })
    .pipe(map(String));
}
