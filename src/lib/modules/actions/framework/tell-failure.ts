import { defer, tap } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';
import type { Action } from '#lib/config-forms/definitions/action';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';

/**
 * Tells the user that the run of his press has failed. What actions report is for the project to tell.
 * The error itself goes on and is caught by nobody, so that `DesignerComponent` hears of it and shows its words.
 */
export function tellFailure<Report>(): MonoTypeOperatorFunction<Report> {
  const toast = defer(() =>
    StaticDecoder.createClass<Action>('DisplayToast', { text: 'press_failed' }).execute(
      new ActionsReport(),
      {},
    ),
  );
  return tap({ error: () => toast.subscribe({ error: console.error }) });
}
