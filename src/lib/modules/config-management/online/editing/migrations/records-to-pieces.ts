/*
 * Builds migrations from short descriptions: which kinds of piece hold plain records, under which
 * property, and what those records become. `convert` closes over one description and returns a
 * function that walks all roots through `changePieces` and replaces the records in place; `inTurn`
 * joins several of these into one.
 */
import { isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { allRoots, changePieces, createPiece } from './change-pieces';
import type { Migration } from './change-pieces';

type OlderRecord = Record<string, unknown>;

/** Plain records that became pieces: whose they are, what they became, and which fields they had. */
interface Conversion {
  kinds: string[];
  property: string;
  newKind: string;
  fields: string[];
}

/** Makes pieces of the records that a property holds, alone or in a list. Those that are pieces stay. */
function convert({ kinds, property, newKind, fields }: Conversion): Migration {
  // Only the listed fields are taken over, so any other value of the record is lost. A listed
  // field that the record lacks is set to undefined.
  const toPiece = (record: OlderRecord | StoredPiece): StoredPiece =>
    isStoredPiece(record)
      ? record
      : createPiece(newKind, Object.fromEntries(fields.map((field) => [field, record[field]])));
  return (configuration) =>
    changePieces(allRoots(configuration), kinds, ({ object }) => {
      const held = object[property] as OlderRecord | OlderRecord[] | null | undefined;
      // Null and undefined stay as they are, while an empty list is replaced by another empty
      // list.
      if (held) {
        object[property] = Array.isArray(held) ? held.map(toPiece) : toPiece(held);
      }
    });
}

/**
 * The order counts when one migration makes pieces that a later one looks for, as each walks the
 * configuration afresh.
 */
function inTurn(...migrations: Migration[]): Migration {
  return (configuration) => migrations.forEach((migrate) => migrate(configuration));
}

export const convertStorageFields = convert({
  kinds: ['SubmitForm'],
  property: 'fields',
  newKind: 'StorageField',
  fields: ['fiedlInStore', 'fieldInForm', 'crypted', 'saveInStorage'],
});

export const convertDropdowns = inTurn(
  convert({
    kinds: ['DropdownQuestion'],
    property: 'options',
    newKind: 'DDStaticOption',
    fields: ['display', 'value', 'evalValue'],
  }),
  convert({
    kinds: ['DropdownQuestion'],
    property: 'databaseOptions',
    newKind: 'DDDatabaseConfig',
    fields: [
      'database',
      'valueFieldType',
      'valueFieldCustom',
      'labelField',
      'filterField',
      'filters',
      'sort',
    ],
  }),
);

/**
 * A record has the class `DDDatabaseConfig` only once `convertDropdowns` has made a piece of it,
 * so the filters of an older dropdown are reached only if that migration ran before. The same
 * holds for `convertSorts`.
 */
export const convertFilters = convert({
  kinds: ['AddStoreData', 'CheckCondition', 'ListBasic', 'DDDatabaseConfig'],
  property: 'filters',
  newKind: 'Filter',
  fields: [
    'key',
    'evalKeyWithoutDocument',
    'evalKey',
    'value',
    'evalValueWithoutDocument',
    'evalValue',
    'valueAsLike',
  ],
});

export const convertSorts = convert({
  kinds: ['ListBasic', 'DDDatabaseConfig'],
  property: 'sort',
  newKind: 'Sort',
  fields: ['evalKey', 'order'],
});
