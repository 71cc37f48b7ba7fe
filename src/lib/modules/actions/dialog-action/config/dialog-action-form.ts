/*
 * Describes the designer form of DialogAction: two choices on one line, whose second members are
 * the values that the action compares in execute.
 */
import type { DialogAction } from '#lib/actions/dialog-action/dialog-action.action';
import { choice, formOf, line } from '#lib/config-forms/designer/form/form-definition';

export const dialogActionForm = formOf<DialogAction>({
  heading: 'Dialog',
  below: [
    line(
      choice('action', 'action', [
        ['Show', 'show'],
        ['Hide', 'hide'],
      ]),
      choice('type', 'type', [
        ['Synchro', 'synchro'],
        ['Message', 'message'],
      ]),
    ),
  ],
});
