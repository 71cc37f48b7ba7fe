import type { Action } from '#lib/config-forms/definitions/action';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredPage } from '#lib/documents/config-document';

/** Whether the action stores the form as a document. */
export function storesDocument({ className, type }: Action & { type?: unknown }): boolean {
  return className === 'SubmitForm' && type === 'storeDB';
}

/**
 * Whether forms of the page become documents, of one table if there is one given. Nobody minds to lose what
 * he has looked for.
 */
export function storesDocuments(route: string | undefined, table?: string): boolean {
  const { configVersion } = StaticConfig.config;
  const page = configVersion?.configRaw?.pages.find(({ object }) => object.route === route);
  return holdsStorage(page, table);
}

function holdsStorage(piece: unknown, table?: string): boolean {
  if (typeof piece !== 'object' || piece === null) {
    return false;
  }
  const { class: kind, object } = piece as Partial<StoredPage>;
  const isStorage = kind === 'SubmitForm' && object?.type === 'storeDB';
  const isWanted = table === undefined || object?.database === table;
  return (isStorage && isWanted) || Object.values(piece).some((part) => holdsStorage(part, table));
}
