/*
 * Lays out the designer's form for the Update action, two expressions on one line.
 */
import type { Update } from '#lib/actions/update/update.action';
import { code, formOf, line } from '#lib/config-forms/designer/form/form-definition';

export const updateForm = formOf<Update>({
  below: [line(code('field', 'field'), code('to', 'to'))],
});
