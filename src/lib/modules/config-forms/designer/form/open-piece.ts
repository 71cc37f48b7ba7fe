import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { takeOverChanges } from '#lib/config-management/editing/take-over-changes';
import type { StoredPiece } from '#lib/documents/config-document';

type Values = Record<string, unknown>;

/** A piece in its form, with what was changed there since it was opened. */
export class OpenPiece {
  readonly id: string;
  /** A copy of its own, in which global variables stay what they are. */
  readonly definition: ConfigPiece;
  private readonly opened: StoredPiece;
  private readonly firstValues = new Map<string, unknown>();

  constructor(stored: StoredPiece) {
    this.id = stored.object.id ?? '';
    this.definition = StaticDecoder.configDecodeRec(structuredClone(stored), false);
    this.opened = structuredClone(AttributeManager.getStorableObject(this.definition));
  }

  /** How many properties differ from what they were. */
  get changeCount(): number {
    return this.firstValues.size;
  }

  isChanged(property: string): boolean {
    return this.firstValues.has(property);
  }

  read(property: string): unknown {
    return this.values[property];
  }

  write(property: string, value: unknown): void {
    const first = this.firstValues.has(property)
      ? this.firstValues.get(property)
      : this.values[property];
    // A field that is emptied again holds what it held when it was empty.
    const isAsBefore = value === first || (value === '' && (first ?? '') === '');
    this.values[property] = isAsBefore ? first : value;
    if (isAsBefore) {
      this.firstValues.delete(property);
    } else {
      this.firstValues.set(property, first);
    }
  }

  /** What is stored by now, with the changes. */
  applyTo(stored: StoredPiece): StoredPiece {
    return takeOverChanges(
      stored,
      this.opened,
      AttributeManager.getStorableObject(this.definition),
    );
  }

  private get values(): Values {
    return this.definition as unknown as Values;
  }
}
