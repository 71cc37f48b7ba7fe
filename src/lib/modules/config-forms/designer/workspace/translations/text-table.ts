type Table = Record<string, string>;

/** A line of a table of translations that can't be read, by its number. */
export class LineError extends Error {
  constructor(
    message: string,
    readonly line: number,
  ) {
    super(message);
  }
}

/** Writes a table of translations as text, a line for each entry that a line can hold. */
export function convertFromObject(table: Table): string {
  return Object.entries(table)
    .filter(([key, text]) => fitsLine(key, text))
    .map(([key, text]) => `${key}:${text}\n`)
    .join('');
}

/** The entries that have no line in the text: a save leaves them as they are. */
export function findEntriesWithoutLine(table: Table): Table {
  return Object.fromEntries(Object.entries(table).filter(([key, text]) => !fitsLine(key, text)));
}

/** The table as it is stored by now, with what was typed into it since it was the base. */
export function takeOverTexts(current: Table, base: Table, typed: Table): Table {
  const own = Object.entries(typed).filter(([key, text]) => text !== base[key] || key in current);
  const merged = own.map(([key, text]) => [key, text === base[key] ? current[key] : text]);
  const added = Object.entries(current).filter(([key]) => !(key in base) && !(key in typed));
  return Object.fromEntries([...merged, ...added]) as Table;
}

/** Reads the text back. Fails at the first line that is wrong. */
export function convertToIObject(text: string): Table {
  const rows = text.split('\n').map((row, line) => ({ row, line }));
  return Object.fromEntries(
    rows.filter(({ row }) => row !== '').map(({ row, line }) => decodeRow(row, line)),
  );
}

function decodeRow(row: string, line: number): [key: string, text: string] {
  const colon = row.indexOf(':');
  if (colon < 0) {
    throw new LineError(`no ":" on row ${row}`, line);
  }
  if (colon < 2) {
    throw new LineError(`a key should have at least 2 char, at ${row}`, line);
  }
  return [row.slice(0, colon), row.slice(colon + 1)];
}

/** Documents made elsewhere hold tables in tables, too. */
function fitsLine(key: string, text: unknown): boolean {
  return typeof text === 'string' && !/[\r\n]/.test(key + text) && /^[^:]{2,}$/.test(key);
}
