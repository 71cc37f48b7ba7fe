import type { Random } from '../faults/random.ts';

/** What nobody means to send, and what has led programs astray. */
const HOSTILE_TEXTS = [
  '',
  ' ',
  '\0',
  '\ud800',
  '__proto__',
  'constructor',
  '../../package.json',
  "' OR 1=1 --",
  '<img src=x onerror=alert(1)>',
  '%',
  '🙂',
  'x'.repeat(100_000),
];
const HOSTILE_VALUES = [
  ...HOSTILE_TEXTS,
  null,
  true,
  -1,
  0.5,
  1e300,
  2 ** 53,
  [],
  {},
  [null],
  { length: -1 },
  JSON.parse('{"__proto__": {"isDamaged": true}}') as object,
];

type Container = Record<string, unknown>;

/** Answers a copy in which one part, however deep, is gone, doubled or another one. */
export function damageValue(random: Random, value: unknown): unknown {
  const copy: unknown = structuredClone(value);
  const places = [...findPlaces(copy)];
  if (places.length === 0 || random.chance(0.05)) {
    return random.pick(HOSTILE_VALUES);
  }
  const [container, name] = random.pick(places);
  if (random.chance(0.3)) {
    delete container[name];
  } else if (random.chance(0.2)) {
    container[`${name}0`] = container[name];
  } else {
    container[name] = random.pick(HOSTILE_VALUES);
  }
  return copy;
}

/** Answers a text that was cut short, or has other signs somewhere. */
export function damageText(random: Random, text: string): string {
  const place = random.between(0, text.length);
  const rest = random.chance(0.5) ? '' : text.slice(place + random.between(0, 3));
  return text.slice(0, place) + (rest && random.pick(HOSTILE_TEXTS)) + rest;
}

export function pickHostileText(random: Random): string {
  return random.pick(HOSTILE_TEXTS);
}

function* findPlaces(value: unknown): Generator<[Container, string]> {
  if (typeof value === 'object' && value !== null) {
    for (const [name, part] of Object.entries(value)) {
      yield [value as Container, name];
      yield* findPlaces(part);
    }
  }
}
