import { StaticConfig } from '#lib/config-management/model/state/static-config';

const resultsBySchema = new WeakMap<object, Map<string, unknown>>();

/** Works out once what follows from the loaded schema alone: thousands of statements may ask for it. */
export function onceForSchema<Result>(name: string, work: () => Result): Result {
  const schema = StaticConfig.databaseManager;
  const results = resultsBySchema.get(schema) ?? new Map<string, unknown>();
  resultsBySchema.set(schema, results);
  if (!results.has(name)) {
    results.set(name, work());
  }
  return results.get(name) as Result;
}
