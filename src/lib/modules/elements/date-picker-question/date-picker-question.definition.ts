import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Asks for a day. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class DatePickerQuestion extends QuestionDefinitionAbstract {
  /** The first day that is offered: "now", "current-year" or, in a browser, a date. */
  @InheritableProperty(null)
  minDate!: string | null;

  /** The last day that is offered, likewise, or "none". On a phone it is today unless this says otherwise. */
  @InheritableProperty(null)
  maxDate!: string | null;

  /** How the form holds the day: "dd", "mm" and "yyyy" stand for its parts. */
  @InheritableProperty('yyyy-mm-dd')
  saveFormat!: string;

  override get className(): string {
    return 'DatePickerQuestion';
  }
}
