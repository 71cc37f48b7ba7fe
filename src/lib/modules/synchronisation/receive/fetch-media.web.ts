import { firstValueFrom } from 'rxjs';
import type { LocalFile } from '#lib/storage/files/media-value';
import type { QueryService } from '#variant/actions/framework/http/query.service';
import type { FileManagerService } from '#variant/storage/files/file-manager.service';

/** Fetches a file of the back end. The answered function keeps it in the browser. */
export async function fetchMedia(
  query: QueryService,
  url: string,
  withHeaders: boolean,
  { fileName, origin, type }: LocalFile,
): Promise<(files: FileManagerService) => Promise<unknown>> {
  const content = await firstValueFrom(query.getFile(url, null, withHeaders));
  return (files) => firstValueFrom(files.saveFile(content, fileName, origin, type));
}
