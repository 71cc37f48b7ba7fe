import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';

/** What a drop-down question says about the values that it stores. */
interface ChoiceQuestion {
  readonly multiple: boolean;
  /** Set when rows of a table can be chosen. */
  readonly databaseOptions: object | null;
}

/** The values that a stored answer chooses. Zero and false are values. */
export function readChoice(question: ChoiceQuestion, stored: unknown): unknown[] {
  const values = question.multiple ? readList(stored) : [stored];
  return values.filter((value) => !isNothing(value, question));
}

/** The item that holds the value. A column may give it back as another type: 3 for "3", 1 for true. */
export function findItem<Item extends { value: unknown }>(
  items: Item[],
  value: unknown,
): Item | undefined {
  const text = toText(value);
  return (
    items.find((item) => item.value === value) ?? items.find((item) => toText(item.value) === text)
  );
}

/** Several values are stored as JSON text, in older documents as the JSON text of such a text. */
function readList(stored: unknown): unknown[] {
  if (Array.isArray(stored)) {
    return stored;
  }
  if (typeof stored !== 'string') {
    return [stored];
  }
  try {
    return readList(JSON.parse(stored));
  } catch {
    return [stored];
  }
}

/** The keys of rows that are not there are no choice. */
function isNothing(value: unknown, { databaseOptions }: ChoiceQuestion): boolean {
  return (
    value === undefined ||
    value === null ||
    value === '' ||
    value === DEFAULT_LOCAL_KEY_VALUE ||
    (value === DEFAULT_API_KEY_VALUE && databaseOptions !== null)
  );
}

/** A designer types "true" as the value of an option. */
const COLUMN_TEXTS = new Map([
  ['true', '1'],
  ['false', '0'],
]);

function toText(value: unknown): string {
  const text = String(value);
  return COLUMN_TEXTS.get(text) ?? text;
}
