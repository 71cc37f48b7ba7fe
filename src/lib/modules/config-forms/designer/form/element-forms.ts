import type { FormDefinition } from './form-definition';

/** The forms of the kinds by registry name. Each comes when a piece of its kind is first edited. */
const FORMS: Record<string, () => Promise<FormDefinition>> = {
  Label: () => import('#lib/elements/label/config/label-form').then((file) => file.labelForm),
  Button: () => import('#lib/elements/button/config/button-form').then((file) => file.buttonForm),
  SubmitButton: () =>
    import('#lib/elements/submit-button/config/submit-button-form').then(
      (file) => file.submitButtonForm,
    ),
  TextboxQuestion: () => loadTextForms().then((file) => file.textboxForm),
  LabelAndTextQuestion: () => loadTextForms().then((file) => file.labelAndTextForm),
};

const loadTextForms = () => import('#lib/elements/textbox-question/config/textbox-form');

/** A kind without a form of its own shows what all elements have. */
export async function loadForm(registryName: string): Promise<FormDefinition> {
  return FORMS[registryName]?.() ?? { heading: registryName, left: [], right: [] };
}
