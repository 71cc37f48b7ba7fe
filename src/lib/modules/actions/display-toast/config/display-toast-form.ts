/*
 * Describes the designer form of DisplayToast: two translation fields, for the text and for the
 * expression that replaces it.
 */
import type { DisplayToast } from '#lib/actions/display-toast/display-toast.action';
import { formOf, translation } from '#lib/config-forms/designer/form/form-definition';

export const displayToastForm = formOf<DisplayToast>({
  heading: 'Display Toast',
  below: [translation('text', 'text'), translation('evalText', 'Eval text')],
});
