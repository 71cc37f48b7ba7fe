import type { Sort } from '#lib/actions/helpers/sort/sort.definition';
import { choice, code, formOf, line } from '#lib/config-forms/designer/form/form-definition';

export const sortForm = formOf<Sort>({
  below: [
    line(
      code('key', 'key', { help: 'filtre coté base de données' }),
      code('evalKey', 'evalKey', { help: 'exemple: pageData.document.name' }),
      choice('order', 'order', [
        ['asc', 'asc'],
        ['desc', 'desc'],
      ]),
    ),
  ],
});
