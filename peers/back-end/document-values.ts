import type { FastifyRequest } from 'fastify';
import type { Table, TableField } from '#lib/documents/config-document';
import { getStoredFields } from './columns.ts';
import { toSqlValue } from './documents.ts';
import type { BackEndDocument, DocumentValues } from './documents.ts';
import { getNames } from './former-names.ts';
import { keepParts } from './kept-parts.ts';
import { getFieldName, mergeMedia } from './media-values.ts';
import type { MediaEntry } from './media-values.ts';

/**
 * The values of a document in the body of a request. A form holds the whole document and leaves out what is
 * empty. It may say which fields its device knows: the others stay. JSON changes what it names. What only the
 * sending device understands is left aside: its own ids, its links to them, and settings.
 */
export function readValues(
  table: Table,
  body: Record<string, unknown>,
  isForm: boolean,
  stored?: BackEndDocument,
): DocumentValues {
  const values: DocumentValues = {};
  const { xxx_fields: knownFields } = body;
  const isWhole = isForm && !knownFields;
  const sentNames = Object.keys(body).map(getFieldName);
  const named = new Set([...sentNames, ...String(knownFields ?? '').split(',')]);
  for (const field of getStoredFields(table)) {
    const before = stored?.[field.name];
    const read = (name: string) =>
      isMedia(field) ? mergeMedia(name, body, readMedia(before)) : readText(body[name], isForm);
    // Who sends several uses the oldest.
    const names = getNames(field)
      .filter((name) => named.has(name))
      .reverse();
    if (isWhole || names.length > 0) {
      const sent = (names.length > 0 ? names : [field.name]).map(read);
      values[field.name] = chooseValue(sent, before);
    }
  }
  for (const name of ['xxx_last_update', 'xxx_deleted'].filter((name) => name in body)) {
    values[name] = body[name];
  }
  values['xxx_kept'] = keepParts(table, body, stored?.['xxx_kept']);
  return values;
}

/** The documents as others read them, with an address for each picture and video. */
export function showMedia(
  table: Table,
  documents: BackEndDocument[],
  { serverAddress, params }: Pick<FastifyRequest, 'serverAddress' | 'params'>,
): BackEndDocument[] {
  const { code } = params as { code: string };
  const folder = `${serverAddress}/back-end/${encodeURIComponent(code)}/media-files/`;
  const fields = table.fields.filter(isMedia);
  return documents.map((document) => {
    const media = fields.map(({ name }) => {
      const entries = readMedia(document[name]).map((entry) => addressFiles(entry, folder));
      return [name, entries];
    });
    return { ...document, ...Object.fromEntries(media) };
  });
}

function addressFiles(entry: MediaEntry, folder: string): MediaEntry {
  return Object.fromEntries(Object.entries(entry).map(([part, name]) => [part, folder + name]));
}

/**
 * A device that went back to an older version of the project has a field under two names, and its user has changed one
 * of them. A name that is empty may never have been filled there.
 */
function chooseValue(sent: unknown[], stored: unknown): unknown {
  const filled = sent.filter((value) => !isSame(value, null));
  return filled.find((value) => !isSame(value, stored)) ?? filled[0] ?? sent[0];
}

/** A setting may stand behind a field of the same name. */
function readText(value: unknown, isForm: boolean): unknown {
  return isForm && Array.isArray(value) ? value[0] : value;
}

/** Nothing and an empty list are the same. */
function isSame(value: unknown, stored: unknown): boolean {
  return (toSqlValue(value) ?? '[]') === (toSqlValue(stored) ?? '[]');
}

function readMedia(value: unknown): MediaEntry[] {
  return value ? (JSON.parse(String(value)) as MediaEntry[]) : [];
}

function isMedia({ type }: TableField): boolean {
  return type === 'IMAGE' || type === 'VIDEO';
}
