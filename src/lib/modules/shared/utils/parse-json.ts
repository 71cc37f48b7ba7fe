/** Reads JSON. A whole number that is too large for the program becomes a text, which keeps its digits. */
export function parseJson(json: string): unknown {
  return JSON.parse(json, /\d{16}/.test(json) ? keepDigits : undefined);
}

/** Older browsers don't tell how a value was written. */
function keepDigits(
  _name: string,
  value: unknown,
  { source = '' }: { source?: string } = {},
): unknown {
  return /^-?\d{16,}$/.test(source) && !Number.isSafeInteger(value) ? source : value;
}
