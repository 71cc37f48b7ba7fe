import {
  choice,
  code,
  formOf,
  line,
  note,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { TRUE_OR_FALSE } from '#lib/config-forms/designer/form/general-items';
import type { BarcodeQuestionDefinition } from '#lib/elements/barcode-question/barcode-question.definition';
import { hasNoAction, nestedButton } from '#lib/elements/button/config/nested-button';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';

export const barcodeForm = formOf<BarcodeQuestionDefinition>({
  heading: 'BarcodeQuestion',
  left: [
    panel('Apparence', [
      questionModels,
      ...appearanceFields,
      line(code('defaultValue', 'defaultValue'), translation('label', 'label')),
      style('style', 'Style'),
    ]),
  ],
  right: [
    panel('Validation', [
      choice('required', 'required', TRUE_OR_FALSE),
      line(
        code('replaceSearchRegex', 'replaceSearchRegex'),
        code('replaceByText', 'replaceByText'),
      ),
    ]),
  ],
  below: [
    note("Rien ne se lit sans un bouton qui a l'action « ScanBarcode »", {
      shownWhen: hasNoAction,
    }),
    ...nestedButton,
  ],
});
