import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import type { TextTranslatorService } from '#lib/elements/framework/text-translator.service';

/** The translated label of a question, with a star when the question wants an answer. */
export function getLabelText(
  { label, required }: QuestionDefinitionAbstract,
  translator: TextTranslatorService,
): string {
  const text = translator.translate(label);
  return text && required === true ? `${text} *` : text;
}
