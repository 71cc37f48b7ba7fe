import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { DefinitionExtends } from '#lib/shared/decorators/decorators';

/** Asks for a time of day, such as "09:05". */
@DefinitionExtends('QuestionDefinitionAbstract')
export class TimePickerDefinition extends QuestionDefinitionAbstract {
  override get className(): string {
    return 'TimePickerDefinition';
  }
}
