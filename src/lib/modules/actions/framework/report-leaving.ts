import { defaultIfEmpty, map } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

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

/** Closes modals or drawers. The user is asked only for what he has typed there since the run began. */
export function closeOverlays(
  action: Action,
  actionsReport: ActionsReport,
  context: Context,
  { selector, close }: { selector: string; close: () => Observable<unknown> },
): Observable<ActionReport> {
  const { unsavedPage } = StaticServiceAccessor.getService('backButtonService');
  const overlays = [...document.querySelectorAll(selector)];
  if (!isSaveRefused(actionsReport)) {
    unsavedPage.forms?.letGoIn(overlays, context);
  }
  return reportLeaving(action, unsavedPage.leave(close, overlays));
}

/** Whether the run could not store its form. What was typed there then goes only after a question. */
export function isSaveRefused({ error }: ActionsReport): boolean {
  return error.some(({ action }) => action.className === 'SubmitForm');
}
