/** A short text stands in many places that have nothing to do with a secret. */
const SHORTEST_HIDDEN = 4;

/** Names that always hold a secret, whoever wrote it there. */
const SECRET_NAMES = ['cognitoToken'];

/**
 * What users typed into questions that hide it, with the names under which pages, flows and the store
 * hold it. Somewhere else the same text is no secret: a user may have his name for a password.
 */
export class TypedSecrets {
  /** What the store is told while an expression runs comes from that expression. */
  static runningExpression = '';

  private static readonly textsByName = new Map<string, Set<string>>();

  static add(name: string, text: unknown): void {
    if (text !== '' && isText(text)) {
      const texts = this.textsByName.get(name) ?? new Set();
      this.textsByName.set(name, texts.add(String(text)));
    }
  }

  /** A value stands under a new name from now on. It holds a secret when it comes from where one is. */
  static follow(source: string, value: unknown, name: string): void {
    for (const [secretName, texts] of [...this.textsByName]) {
      if (names(source, secretName)) {
        const secrets = withoutBeginnings(texts);
        forEachText(value, name, (text, textName) => {
          if (secrets.some((secret) => text.includes(secret))) {
            this.add(textName, text);
          }
        });
      }
    }
  }

  static isSecret(name: string, value: unknown): boolean {
    return (
      isText(value) &&
      (SECRET_NAMES.includes(name) || !!this.textsByName.get(name)?.has(String(value)))
    );
  }

  /** The text without the secrets in it, for a log. */
  static hideIn(text: string): string {
    return [...this.textsByName.values()]
      .flatMap(withoutBeginnings)
      .filter(({ length }) => length >= SHORTEST_HIDDEN)
      .sort((first, second) => second.length - first.length)
      .reduce((hidden, secret) => hidden.replaceAll(secret, '***'), text);
  }

  /** As a page does that is loaded anew. */
  static forget(): void {
    this.textsByName.clear();
  }
}

/** A secret is known from its first letter on, while it is typed. */
function withoutBeginnings(texts: ReadonlySet<string>): string[] {
  const all = [...texts];
  return all.filter((text) => !all.some((other) => other !== text && other.startsWith(text)));
}

function isText(value: unknown): value is string | number {
  return typeof value === 'string' || typeof value === 'number';
}

/** Whether the expression reads something of this name. */
function names(source: string, name: string): boolean {
  const words = source.split(/[^\p{L}\p{N}_$]+/u);
  return words.includes(name) || (/[^\p{L}\p{N}_$]/u.test(name) && source.includes(name));
}

function forEachText(
  value: unknown,
  name: string,
  visit: (text: string, name: string) => void,
): void {
  if (isText(value)) {
    visit(String(value), name);
  } else if (isPlainRecord(value)) {
    Object.entries(value).forEach(([key, item]) => forEachText(item, key, visit));
  }
}

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  return !!value && Object.getPrototypeOf(value) === Object.prototype;
}
