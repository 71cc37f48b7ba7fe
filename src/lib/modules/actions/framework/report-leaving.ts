import { defaultIfEmpty, map } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';

/** Reports that an action has led away or, when nothing comes, that the user stays. */
export function reportLeaving(
  action: Action,
  leaving: Observable<unknown>,
): Observable<ActionReport> {
  const errorMessages = 'The user stays for what he typed';
  return leaving.pipe(
    map(() => new ActionReport({ action, result: 'success' })),
    defaultIfEmpty(new ActionReport({ action, result: 'error', errorMessages })),
  );
}
