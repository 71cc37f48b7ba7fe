import type { BarcodeQuestionDefinition } from './barcode-question.definition';

/** What the question keeps of a scanned text. An expression that is none changes nothing. */
export function replaceScannedText(
  { replaceSearchRegex, replaceByText }: BarcodeQuestionDefinition,
  text: string,
): string {
  if (!replaceSearchRegex) {
    return text;
  }
  try {
    return text.replace(new RegExp(replaceSearchRegex, 'gm'), replaceByText ?? '');
  } catch (error) {
    console.error(`The scanned text stays as it is: ${String(error)}`);
    return text;
  }
}
