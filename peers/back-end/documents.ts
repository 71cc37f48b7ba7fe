/** A row as the back end gives it out: its key under the name that the table configures, then its fields. */
export type BackEndDocument = Record<string, string | number | null>;

/** Documents keep the time at which they changed. One without a time changes now. */
export interface DocumentValues {
  xxx_last_update?: unknown;
  xxx_deleted?: unknown;
  [field: string]: unknown;
}

/** The column makes a number of its text again. Bound as a number, 7 would become "7.0" in a text column. */
export function toSqlValue(value: unknown): string | null {
  if (value == null) {
    return null;
  }
  if (typeof value === 'object') {
    return JSON.stringify(value);
  }
  return String(typeof value === 'boolean' ? Number(value) : value);
}
