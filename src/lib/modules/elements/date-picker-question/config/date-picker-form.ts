/*
 * Describes the form in which a designer sets up a date question: its appearance on the left, its
 * validation on the right. Both limits share one list of choices, whose values are the words that
 * the phone component turns into bounds.
 */
import { choice, formOf, line, note, panel } from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import type { DatePickerQuestion } from '#lib/elements/date-picker-question/date-picker-question.definition';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';

/** Without the empty one, a limit could never be taken back. */
const LIMITS: readonly Choice[] = [
  ['', null],
  ['Année courante', 'current-year'],
  ['Date du jour', 'now'],
  ['Sans limite', 'none'],
];

export const datePickerForm = formOf<DatePickerQuestion>({
  heading: 'DatePickerQuestion',
  left: [panel('Apparence', [questionModels, ...appearanceFields])],
  right: [
    panel('Validation', [
      line(
        choice('required', 'required', YES_OR_NO),
        choice('saveFormat', "Format d'enregistrement", [
          ['yyyy-mm-dd', 'yyyy-mm-dd'],
          ['dd/mm/yyyy', 'dd/mm/yyyy'],
        ]),
      ),
      line(choice('minDate', 'minDate', LIMITS), choice('maxDate', 'maxDate', LIMITS)),
      note("Sans maxDate, un téléphone refuse les jours après aujourd'hui", {
        // True for null and for an empty string alike, the same cases in which the phone falls
        // back to today. Choosing "none" hides the note, since it lifts that limit.
        shownWhen: ({ maxDate }) => !maxDate,
      }),
    ]),
  ],
});
