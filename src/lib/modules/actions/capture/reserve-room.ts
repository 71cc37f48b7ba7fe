import { defer } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { platform } from '#platform';
import { holdScreen } from './hold-screen';
import { tellNotKept } from './tell-not-kept';

/**
 * Emits when the browser has room for the files, which a form holds until it is saved. What they will
 * need stays taken until then.
 */
export function reserveRoom(files: File[]): Observable<unknown> {
  const contents = Object.fromEntries(files.map((file) => [file.name, file]));
  return defer(() => platform.files.writeTemporary(contents)).pipe(
    tellNotKept(StaticServiceAccessor.getService('translateService')),
    holdScreen(),
  );
}
