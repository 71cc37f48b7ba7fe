import { firstValueFrom } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { LocalFile } from '#lib/storage/files/media-value';
import type { QueryService } from '#variant/actions/framework/http/query.service';
import type { FileManagerService } from '#variant/storage/files/file-manager.service';

/** Fetches a file of the back end into the media folder of the project, where it is kept at once. */
export async function fetchMedia(
  query: QueryService,
  url: string,
  withHeaders: boolean,
  { fileName }: LocalFile,
): Promise<(files: FileManagerService) => Promise<unknown>> {
  const path = `MEDIA_${StaticConfig.configCode}/${fileName}`;
  await firstValueFrom(query.getFile(url, path, withHeaders));
  return () => Promise.resolve();
}
