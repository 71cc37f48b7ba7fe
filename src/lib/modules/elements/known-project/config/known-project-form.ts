/*
 * Describes the designer's form for a known project: a translatable name and a code.
 */
import { code, formOf, translation } from '#lib/config-forms/designer/form/form-definition';
import type { KnownProject } from '#lib/elements/known-project/known-project.definition';

export const knownProjectForm = formOf<KnownProject>({
  below: [translation('name', 'Libellé projet'), code('code', 'Code')],
});
