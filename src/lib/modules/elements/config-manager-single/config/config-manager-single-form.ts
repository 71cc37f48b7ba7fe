/*
 * Describes a designer form that has no general panel and no fields of its own, just the
 * IdentityComponent placed below.
 */
import { formOf, slot } from '#lib/config-forms/designer/form/form-definition';
import { IdentityComponent } from '#lib/config-forms/designer/form/identity.component';
import type { ConfigManagerSingleDefinition } from '#lib/elements/config-manager-single/config-manager-single.definition';

export const configManagerSingleForm = formOf<ConfigManagerSingleDefinition>({
  heading: 'Config Manager Single',
  hasNoGeneralPanel: true,
  below: [slot(IdentityComponent)],
});
