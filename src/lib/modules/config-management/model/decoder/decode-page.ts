import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import { StaticDecoder, isStoredPiece } from './static-decoder';

/** What nobody can check counts as not fulfilled. */
const NEVER_FULFILLED: Record<string, StoredPiece> = {
  executionConditions: {
    class: 'ExecutionCondition',
    object: { type: 'eval', evalCondition: 'false' },
  },
  filters: { class: 'Filter', object: { evalKeyWithoutDocument: '0', value: 1 } },
};

/**
 * Makes a stored page ready to be shown. It may be made for a newer player: elements that this one does not know
 * are left out, and said. Fails when that does not help.
 */
export function decodePage(storedPage: StoredPage): PageBaseDefinition {
  try {
    return StaticDecoder.configDecodeRec(storedPage, true);
  } catch (error) {
    const { known, unknownKinds } = new KnownPart(storedPage);
    if (!known || unknownKinds.size === 0) {
      throw error;
    }
    const page = StaticDecoder.configDecodeRec<PageBaseDefinition>(known, true);
    const kinds = [...unknownKinds].join(', ');
    // Uncaught, it reaches the log of the device, and whoever edits the page.
    setTimeout(() => {
      throw new Error(
        `The page "${storedPage.object.route}" lacks what is not known here: ${kinds}`,
      );
    });
    return page;
  }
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
