import type { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import type { QuestionDefinitionAbstract } from './question-definition-abstract';

/** The translated label of a question, with a star when the question wants an answer. */
export function getLabelText(
  { label, required }: QuestionDefinitionAbstract,
  translator: TextTranslatorService,
): string {
  const text = translator.translate(label);
  return text && required === true ? `${text} *` : text;
}
