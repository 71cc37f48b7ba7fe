import { sortKeys } from '#lib/shared/utils/sort-keys';

type Parts = ReadonlyMap<string, unknown>;

/** Decides between two changes of one value; what was deleted is `undefined`. */
export type Choose = (stored: unknown, edited: unknown, path: readonly string[]) => unknown;

/**
 * What is stored now, with what was changed in a copy since both were as `opened`: property by property, and
 * entry by entry in lists, whatever their order. Where both changed the same value, the copy wins, unless
 * that deleted it.
 */
export function mergeChanges<Value>(
  stored: Value,
  opened: Value,
  edited: Value,
  choose: Choose = (now, own) => (own === undefined ? now : own),
): Value {
  return merge(stored, opened, edited, choose, []) as Value;
}

function merge(
  stored: unknown,
  opened: unknown,
  edited: unknown,
  choose: Choose,
  path: readonly string[],
): unknown {
  if (isEqual(edited, opened) || isEqual(edited, stored)) {
    return stored;
  }
  if (isEqual(stored, opened)) {
    return edited;
  }
  const mergeParts = (names: Iterable<string>, now: Parts, before: Parts, own: Parts) =>
    [...names]
      .map((name): [string, unknown] => [
        name,
        merge(now.get(name), before.get(name), own.get(name), choose, [...path, name]),
      ])
      .filter(([, value]) => value !== undefined);

  const lists = [stored, edited].map((value) => value ?? (holdsPieces(opened) ? [] : value));
  if (lists.every(Array.isArray)) {
    const before = nameEntries(Array.isArray(opened) ? opened : []);
    const [now, own] = lists.map((entries) => nameEntries(entries, before));
    const names = isReordered(before, own) ? mergeNames(own, now) : mergeNames(now, own);
    return mergeParts(names, now, before, own).map(([, value]) => value);
  }
  if (isRecord(stored) && isRecord(edited) && !areOtherPieces(stored, edited)) {
    const [now, before, own] = [stored, isRecord(opened) ? opened : {}, edited].map(
      (record) => new Map(Object.entries(record)),
    );
    return Object.fromEntries(
      mergeParts(new Set([...now.keys(), ...own.keys()]), now, before, own),
    );
  }
  return choose(stored, edited, path);
}

/** The entries of a list by their names. One that was changed has the name that it had before. */
function nameEntries(entries: unknown[], before: Parts = new Map()): Parts {
  const named = new Map<string, unknown>();
  for (const entry of entries) {
    let name = nameOf(entry);
    while (named.has(name)) {
      name += ' ';
    }
    named.set(name, entry);
  }
  const gone = new Map([...before].filter(([name]) => !named.has(name)));
  return new Map(
    [...named].map(([name, entry]) => {
      const earlier = before.has(name) ? name : (findSimilar(entry, gone) ?? name);
      gone.delete(earlier);
      return [earlier, entry];
    }),
  );
}

/** The name of an entry in its list: one of its own, or all that it holds. */
export function nameOf(entry: unknown): string {
  const { id, assetName, name, key, searchValue } = isRecord(entry) ? entry : {};
  const ownName = idOf(entry) ?? id ?? assetName ?? name ?? key ?? searchValue;
  return typeof ownName === 'string' && ownName ? ownName : toText(entry);
}

/** A piece is never another one. The parts of the settings need no id. */
function areOtherPieces(...values: [object, object]): boolean {
  const [one, other] = values.map(idOf);
  return !!one && !!other && one !== other;
}

/** A list of pieces, which is left out when it is empty. */
function holdsPieces(value: unknown): boolean {
  return Array.isArray(value) && value.some(idOf);
}

function idOf(value: unknown): unknown {
  return isRecord(value) && isRecord(value.object) ? value.object.id : undefined;
}

/** The name of the entry that is most like this one, if more than half of it is the same. */
function findSimilar(entry: unknown, others: Parts): string | undefined {
  const lines = linesOf(entry);
  let [found, most]: [string | undefined, number] = [undefined, 0.5];
  for (const [name, other] of isRecord(entry) && !idOf(entry) ? others : []) {
    const otherLines = linesOf(other);
    const shared = otherLines.filter((line) => lines.includes(line));
    const share = shared.length / Math.max(lines.length, otherLines.length);
    if (share > most) {
      [found, most] = [name, share];
    }
  }
  return found;
}

function linesOf(value: unknown): string[] {
  return JSON.stringify(value, null, 1).split(/,?\n/);
}

function isReordered(before: Parts, own: Parts): boolean {
  const [earlier, now] = [
    [...before.keys()].filter((name) => own.has(name)),
    [...own.keys()].filter((name) => before.has(name)),
  ];
  return !isEqual(earlier, now);
}

/** What only the second list holds comes behind the same entry as there. */
function mergeNames(first: Parts, second: Parts): string[] {
  const names = [...first.keys()];
  let place = 0;
  for (const name of second.keys()) {
    if (first.has(name)) {
      place = names.indexOf(name) + 1;
      continue;
    }
    while (place < names.length && !second.has(names[place])) {
      place++;
    }
    names.splice(place, 0, name);
    place++;
  }
  return names;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A save may store properties in another order, or leave out an empty list. */
function isEqual(one: unknown, other: unknown): boolean {
  const areAlike = isRecord(one) ? isRecord(other) : Array.isArray(one) && Array.isArray(other);
  if (!areAlike) {
    return one === other || (hasNoEntry(one) && hasNoEntry(other));
  }
  const [values, others] = [one, other] as Record<string, unknown>[];
  return Object.keys({ ...values, ...others }).every((name) => isEqual(values[name], others[name]));
}

function hasNoEntry(list: unknown): boolean {
  return list === undefined || (Array.isArray(list) && list.length === 0);
}

function toText(value: unknown): string {
  return JSON.stringify(value, sortKeys);
}
