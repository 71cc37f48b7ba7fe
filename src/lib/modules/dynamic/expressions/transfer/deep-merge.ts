type Mergeable = Record<string, unknown>;

/** Whether the value is a record or a list, and not, say, a date or a file. */
export function isMergeable(value: unknown): value is Mergeable {
  return Array.isArray(value) || Object.prototype.toString.call(value) === '[object Object]';
}

/** Merges the source into the target, lists position by position. Null changes nothing that is set. */
export function deepMerge<Target extends object>(target: Target, source: object): Target {
  const merged = target as Mergeable;
  for (const [key, value] of Object.entries(source)) {
    // Data from outside may hold this name, and merging into it would change every object.
    if (key === '__proto__') {
      continue;
    }
    const present = merged[key];
    if (isMergeable(value) && isMergeable(present)) {
      deepMerge(present, value);
    } else if (value !== null || !present) {
      merged[key] = value;
    }
  }
  return target;
}
