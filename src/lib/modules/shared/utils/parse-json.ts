/** Reads JSON. A whole number that is too large for the program becomes a text, which keeps its digits. */
export function parseJson(json: string): unknown {
  return JSON.parse(json, /\d{16}/.test(json) ? keepDigits : undefined);
}

/** The number that a text says, if it says one; a text again for a whole one that is too large for the program. */
export function toNumber(text: string): number | string {
  const number = Number(text);
  return /^-?\d{16,}$/.test(text) && !Number.isSafeInteger(number) ? text : number;
}

/** Older browsers don't tell how a value was written. */
function keepDigits(_name: string, value: unknown, { source }: { source?: string } = {}): unknown {
  return typeof value === 'number' && source ? toNumber(source) : value;
}
