/** For `JSON.stringify`: the same text for the same values, in whatever order a record has its members. */
export function sortKeys(_name: string, value: unknown): unknown {
  return value && typeof value === 'object' && !Array.isArray(value)
    ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
    : value;
}
