import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ISO_MASK, formatDate, readDate } from '#lib/elements/date-picker-question/dates';

/**
 * What an expression gives for a question, as its form holds it when the user answers: a day by the
 * question's mask, a time as "09:05", and several choices as one text. No text column takes anything else.
 */
export function toAnswer(question: QuestionDefinitionAbstract, value: unknown): unknown {
  if ('saveFormat' in question && typeof value !== 'number') {
    const mask = String(question.saveFormat);
    const date = readDate(value, mask);
    return date ? formatDate(date, mask) : value;
  }
  if (value instanceof Date) {
    return question.className === 'TimePickerDefinition'
      ? value.toTimeString().slice(0, '09:05'.length)
      : formatDate(value, ISO_MASK);
  }
  const isChoice = question.className === 'DropdownQuestionDefinition';
  return isChoice && Array.isArray(value) ? JSON.stringify(value) : value;
}
