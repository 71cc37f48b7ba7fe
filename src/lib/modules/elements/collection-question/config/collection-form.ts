/*
 * Describes how the designer edits a collection question: its look and its buttons on the left,
 * its validation and the identifiers for automatic tests on the right. The fields that other
 * questions have as well come from shared lists, and the rest name properties of Collection. The
 * two titles are marked as merely kept, since the collection only stores them.
 */
import {
  choice,
  code,
  formOf,
  line,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { KEPT_ONLY, TRUE_OR_FALSE } from '#lib/config-forms/designer/form/general-items';
import type { Collection } from '#lib/elements/collection-question/collection.definition';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';

/**
 * The smallest and largest number of rows act as minLength and maxLength and default to 0 and 99.
 * The add button does not stop at the maximum; a further row is appended and validation reports
 * it.
 */
export const collectionForm = formOf<Collection>({
  heading: 'Collection',
  left: [
    panel('Apparence', [
      questionModels,
      ...appearanceFields,
      translation('title', 'title', KEPT_ONLY),
      translation('evalTitle', 'evalTitle', KEPT_ONLY),
      translation('addButtonText', 'addButtonText'),
      translation('removeButtonText', 'removeButtonText'),
      line(
        choice('addButton', 'addButton', TRUE_OR_FALSE),
        choice('removeButton', 'removeButton', TRUE_OR_FALSE),
      ),
      choice('removeButtonSameLine', 'removeButtonSameLine', TRUE_OR_FALSE),
      line(
        style('addButtonStyle', 'addButtonStyle'),
        style('removeButtonClass', 'removeButtonClass'),
      ),
      style('collectionStyle', 'collectionStyle'),
    ]),
  ],
  right: [
    panel('Validation', [
      choice('required', 'required', TRUE_OR_FALSE),
      line(
        code('minNumberOfElements', 'minNumberOfElements'),
        code('maxNumberOfElements', 'maxNumberOfElements'),
      ),
    ]),
    panel('Tests automatiques', [
      code('atAddButton', 'Identifiant de addButton pour tests auto'),
      code('atRemoveButton', 'Identifiant de removeButton pour tests auto'),
    ]),
  ],
});
