import { catchError, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';

/**
 * Turns the end of a capture into the one report of its action, for a run goes on whatever became of
 * it. The report holds what was taken in the named member.
 */
export function reportCapture(
  action: Action,
  capture: Observable<unknown>,
  member?: 'content' | 'data',
): Observable<ActionReport> {
  return capture.pipe(
    map((taken) =>
      Object.assign(
        new ActionReport({ action, result: 'success' }),
        member && taken ? { [member]: taken } : {},
      ),
    ),
    catchError((error: Partial<Error> | null) =>
      of(new ActionReport({ action, result: 'error', errorMessages: error?.message ?? '' })),
    ),
  );
}
