import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import { StaticDecoder, isStoredPiece } from './static-decoder';
import { UnknownAction } from './unknown-action';

/** What nobody can check counts as not fulfilled. */
const NEVER_FULFILLED: Record<string, StoredPiece> = {
  executionConditions: {
    class: 'ExecutionCondition',
    object: { type: 'eval', evalCondition: 'false' },
  },
  filters: { class: 'Filter', object: { evalKeyWithoutDocument: '0', value: 1 } },
};

/**
 * A copy of the page without elements of unknown kinds, which the log and the designer hear of. Fails with the error
 * when it holds none.
 */
export function takeKnownPart(storedPage: StoredPage, error: unknown): StoredPage {
  const { known, unknownKinds } = new KnownPart(storedPage);
  if (!known || unknownKinds.size === 0) {
    throw error;
  }
  if (!StaticDecoder.knows('UnknownAction')) {
    const entry = { name: 'UnknownAction', className: 'Action', action: UnknownAction };
    StaticDecoder.actionDeclarations = [...StaticDecoder.actionDeclarations, entry];
  }
  const kinds = [...unknownKinds].join(', ');
  // Uncaught, it reaches both.
  setTimeout(() => {
    throw new Error(`The page "${storedPage.object.route}" lacks what is not known here: ${kinds}`);
  });
  return known as StoredPage;
}

/** A copy of a stored value with known kinds alone. */
class KnownPart {
  readonly unknownKinds = new Set<string>();
  /** Undefined when the value itself is a piece of an unknown kind. */
  readonly known: unknown;

  constructor(value: unknown) {
    this.known = this.take(value);
  }

  private take(value: unknown, property = ''): unknown {
    if (typeof value !== 'object' || value === null) {
      return value;
    }
    if (Array.isArray(value)) {
      return property === 'actions' ? this.takeActions(value) : this.takeList(value, property);
    }
    if (this.isUnknown(value)) {
      return value.object?.isDismissed ? undefined : NEVER_FULFILLED[property];
    }
    return Object.fromEntries(
      Object.entries(value).map(([name, part]) => [name, this.take(part, name)]),
    );
  }

  private takeList(list: unknown[], property: string): unknown[] {
    return list.map((item) => this.take(item, property)).filter((item) => item !== undefined);
  }

  /** "Save, then go home" must not become "go home". */
  private takeActions(actions: unknown[]): unknown[] {
    const active = actions.filter(isActive);
    const kind = active.map((action) => this.findUnknown(action)).find(Boolean);
    return kind
      ? [{ class: 'UnknownAction', object: { kind } }]
      : this.takeList(actions, 'actions');
  }

  /** The kind of the action, or of what it works with. */
  private findUnknown(action: unknown): string | undefined {
    const helpers = Object.entries((action as StoredPiece | null)?.object ?? {})
      .filter(([name]) => !(name in NEVER_FULFILLED))
      .flatMap(([, part]) => part);
    return [action, ...helpers].find((piece) => this.isUnknown(piece))?.class;
  }

  private isUnknown(value: unknown): value is StoredPiece {
    const isUnknown = isStoredPiece(value) && !StaticDecoder.knows(value.class);
    if (isUnknown) {
      this.unknownKinds.add(value.class);
    }
    return isUnknown;
  }
}

function isActive(action: unknown): boolean {
  const { isDismissed, activation, evalActivation } =
    (action as Partial<StoredPiece> | null)?.object ?? {};
  return !isDismissed && (activation !== false || !!evalActivation);
}
