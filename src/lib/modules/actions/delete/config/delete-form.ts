/*
 * Describes the designer form of Delete: a database expression and a translatable label, side by
 * side.
 */
import type { Delete } from '#lib/actions/delete/delete.action';
import { code, formOf, line, translation } from '#lib/config-forms/designer/form/form-definition';

export const deleteForm = formOf<Delete>({
  below: [line(code('database', 'database'), translation('label', 'label'))],
});
