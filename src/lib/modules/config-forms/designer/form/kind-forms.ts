import { actionListForm } from '#lib/actions/helpers/action-list/config/action-list-form';
import { executionConditionForm } from '#lib/actions/helpers/execution-condition/config/execution-condition-form';
import { filterForm } from '#lib/actions/helpers/filter/config/filter-form';
import { sortForm } from '#lib/actions/helpers/sort/config/sort-form';
import { linkForm } from '#lib/actions/link/config/link-form';
import { buttonForm } from '#lib/elements/button/config/button-form';
import { labelForm } from '#lib/elements/label/config/label-form';
import { subTextForm } from '#lib/elements/sub-text/config/sub-text-form';
import { submitButtonForm } from '#lib/elements/submit-button/config/submit-button-form';
import { labelAndTextForm, textboxForm } from '#lib/elements/textbox-question/config/textbox-form';
import type { FormDefinition } from './form-definition';

/** The forms by registry name. A kind without one shows what all elements or actions have. */
export const KIND_FORMS: Partial<Record<string, FormDefinition>> = {
  // What elements and actions hold
  ActionList: actionListForm,
  ExecutionCondition: executionConditionForm,
  Filter: filterForm,
  Sort: sortForm,
  SubText: subTextForm,

  // Actions
  Link: linkForm,

  // Elements
  Button: buttonForm,
  Label: labelForm,
  LabelAndTextQuestion: labelAndTextForm,
  SubmitButton: submitButtonForm,
  TextboxQuestion: textboxForm,
};
