import type { DocumentRecord } from '#lib/documents/document-types';
import { findCaptures } from '#lib/storage/files/media-in-values';
import { saysTheSame } from '#lib/storage/store/known-document';

/** Whether nothing of a form is lost once the document is stored. */
export function holdsAnswers(document: DocumentRecord, answers: Record<string, unknown>): boolean {
  // The file of a capture stays only when the form itself is submitted.
  return (
    findCaptures(answers).length === 0 &&
    Object.entries(answers).every(
      ([key, answer]) => key in document && isSame(document[key], answer),
    )
  );
}

/** What was typed is a text, and its column may hold the number. */
function isSame(stored: unknown, answer: unknown): boolean {
  return saysTheSame(stored, answer) || (typeof answer === 'string' && String(stored) === answer);
}
