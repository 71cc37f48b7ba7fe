import type { StoredDocument } from '#lib/documents/document-types';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { getFields, isStructured } from '#lib/storage/database/table-columns';

/** Answers that say nothing of the document: nobody is signed in, or the back end has no time. */
const OF_NO_DOCUMENT = [401, 408, 429];
/** So many texts tell a document from others. */
const NAMING_TEXTS = 2;
const LONGEST_TEXT = 40;
/** A back end may refuse thousands, and the log has little room. */
const MOST_NAMED = 5;

/** The back end has answered that it does not take documents. Logs name them by their local ids. */
export class RefusedDocuments extends Error {
  /** Names the documents as their user knows them. */
  readonly messageForUser: string;

  constructor(documents: readonly StoredDocument[], reason: unknown) {
    const { status } = reason as { status?: number };
    const describe = (nameDocument: (document: StoredDocument) => string) => {
      const names = documents.slice(0, MOST_NAMED).map(nameDocument).join(', ');
      const others = documents.length - MOST_NAMED;
      return `The back end refuses ${names}${others > 0 ? ` and ${others} more` : ''} (${status})`;
    };
    super(describe(getId));
    this.messageForUser = describe(getName);
  }
}

/** Whether the back end has answered that it does not take the document, but may take others. */
export function isRefusal(error: unknown): boolean {
  const { status = 0 } = (error ?? {}) as { status?: number };
  return status > 0 && status < 500 && !OF_NO_DOCUMENT.includes(status);
}

function getId({ xxx_table, xxx_id }: StoredDocument): string {
  return `${xxx_table} ${xxx_id}`;
}

function getName(document: StoredDocument): string {
  const texts = getFields(document.xxx_table)
    .filter((field) => !isStructured(field))
    .map(({ name }) => [name, document[name]] as const)
    .filter(
      ([name, value]) => typeof value === 'string' && value && !TypedSecrets.isSecret(name, value),
    )
    .slice(0, NAMING_TEXTS)
    .map(([, value]) => String(value).slice(0, LONGEST_TEXT));
  return texts.length > 0 ? `"${texts.join(', ')}"` : getId(document);
}
