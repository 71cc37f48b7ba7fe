/*
 * Lays out the form that edits a Sort on one line: a database column, an expression and a
 * direction. The columns proposed depend on what surrounds the Sort, not on the Sort itself.
 */
import type { Sort } from '#lib/actions/helpers/sort/sort.definition';
import { choice, code, formOf, line } from '#lib/config-forms/designer/form/form-definition';
import { findColumnsOf } from '#lib/config-forms/designer/form/known-names';

export const sortForm = formOf<Sort>({
  below: [
    line(
      code('key', 'key', {
        help: 'filtre coté base de données',
        proposals: (_, around) => findColumnsOf(around),
      }),
      code('evalKey', 'evalKey', { help: 'exemple: pageData.document.name' }),
      choice('order', 'order', [
        ['asc', 'asc'],
        ['desc', 'desc'],
      ]),
    ),
  ],
});
