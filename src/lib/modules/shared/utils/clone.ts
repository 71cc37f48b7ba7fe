/** Copies of values. */
export class Clone {
  /** A new record that shares its values with the given one. */
  static oneLevelClone<Value extends object>(record: Value): Value {
    return { ...record };
  }

  /** A new list that shares its items with the given one. */
  static sliceClone<Item>(list: readonly Item[]): Item[] {
    return [...list];
  }

  /**
   * A deep copy of what JSON can hold: functions and missing values are gone, dates are texts.
   * Fails on a value that contains itself.
   */
  static deepCloneNoFunctions<Value>(value: Value): Value {
    // JSON has no text for a missing value or a function.
    const text = JSON.stringify(value) as string | undefined;
    return text === undefined ? (undefined as Value) : (JSON.parse(text) as Value);
  }

  /** A deep copy that shares its functions with the given value; objects of classes become records. */
  static deepCloneWithFunctions<Value>(value: Value): Value {
    return cloneWithFunctions(value) as Value;
  }
}

function cloneWithFunctions(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) {
    return value;
  }
  if (value instanceof Number || value instanceof String || value instanceof Boolean) {
    return value.valueOf();
  }
  if (Array.isArray(value)) {
    return value.map(cloneWithFunctions);
  }
  if (isDocumentNode(value)) {
    return value.cloneNode(true);
  }
  if (value instanceof Date) {
    return new Date(value);
  }
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [key, cloneWithFunctions(item)]),
  );
}

function isDocumentNode(value: object): value is Node {
  return 'nodeType' in value && 'cloneNode' in value && typeof value.cloneNode === 'function';
}
