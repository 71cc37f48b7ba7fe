import type { StoredDocument } from '#lib/documents/document-types';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { getFields, isStructured } from '#lib/storage/database/table-columns';

/** Answers that say nothing of the document: nobody is signed in, or the back end has no time. */
const OF_NO_DOCUMENT = [401, 408, 429];
/** So many texts tell a document from others. */
const NAMING_TEXTS = 2;
const LONGEST_TEXT = 40;

/** The back end has answered that it takes some documents of a table not. Logs name them by their local ids. */
export class RefusedDocuments extends Error {
  /** Names the documents as their user knows them. */
  readonly messageForUser: string;

  constructor(documents: readonly StoredDocument[], reason: unknown) {
    const { status } = reason as { status?: number };
    const ids = documents.map(({ xxx_table, xxx_id }) => `${xxx_table} ${xxx_id}`);
    super(`The back end refuses ${ids.join(', ')} (${status})`);
    const names = documents.map((document) => getName(document));
    this.messageForUser = `The back end refuses ${names.join(', ')} (${status})`;
  }
}

/** Whether the back end has answered that it does not take the document, but may take others. */
export function isRefusal(error: unknown): boolean {
  const { status = 0 } = (error ?? {}) as { status?: number };
  return status > 0 && status < 500 && !OF_NO_DOCUMENT.includes(status);
}

function getName(document: StoredDocument): string {
  const { xxx_table: table, xxx_id } = document;
  const texts = getFields(table)
    .filter((field) => !isStructured(field))
    .map(({ name }) => [name, document[name]] as const)
    .filter(
      ([name, value]) => typeof value === 'string' && value && !TypedSecrets.isSecret(name, value),
    )
    .slice(0, NAMING_TEXTS)
    .map(([, value]) => String(value).slice(0, LONGEST_TEXT));
  return texts.length > 0 ? `"${texts.join(', ')}"` : `${table} ${xxx_id}`;
}
