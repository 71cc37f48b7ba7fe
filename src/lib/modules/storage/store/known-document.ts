import { Clone } from '#lib/shared/utils/clone';
import type { DocumentRecord } from '#lib/documents/document-types';

/** What a form or a run knows of the document that it works on. */
export interface KnownDocument {
  /** As it was read or stored last. */
  readonly stored: DocumentRecord;
  /** As the form shows it, which may be otherwise: what differs from that is what the user changed. */
  readonly shown: DocumentRecord;
}

const knownDocuments = new WeakMap<DocumentRecord, KnownDocument>();

/**
 * Remembers how the document was when somebody began to work on it. Expressions change the document
 * itself, and mean it: only with this is it clear what they changed, and what others have stored since.
 */
export function rememberDocument(
  document: DocumentRecord,
  { stored = document, shown = document }: Partial<KnownDocument> = {},
): void {
  knownDocuments.set(document, {
    stored: Clone.deepCloneNoFunctions(stored),
    shown: Clone.deepCloneNoFunctions(shown),
  });
}

export function getKnownDocument(document: DocumentRecord): KnownDocument | undefined {
  return knownDocuments.get(document);
}

/** Whether two values of a document say the same. A file never does: only its place is remembered. */
export function saysTheSame(remembered: unknown, value: unknown): boolean {
  return remembered === value || toText(remembered) === toText(value);
}

function toText(value: unknown): string {
  const isNothing = value === undefined || value === '';
  return JSON.stringify(isNothing ? null : value, (_, part: unknown) =>
    part instanceof Blob ? 'file' : part,
  );
}
