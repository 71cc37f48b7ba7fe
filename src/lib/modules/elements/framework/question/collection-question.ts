import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';

/** A question whose answer is a list: its elements show once for each row. */
export interface CollectionQuestion extends QuestionDefinitionAbstract {
  elements: ElementDefinitionAbstract[];
}

export function isCollection(question: { className: string }): question is CollectionQuestion {
  return question.className === 'Collection';
}
