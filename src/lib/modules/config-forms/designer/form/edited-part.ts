import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { InheritData } from '#lib/documents/config-document';

type Values = Record<string, unknown>;

/** A piece or a record in its form, with what was changed in it since the form opened. */
export class EditedPart {
  /** What the properties held before they were changed. */
  private readonly firstValues = new Map<string, unknown>();
  private readonly parts = new Map<object, EditedPart>();

  constructor(
    readonly values: object,
    readonly around?: EditedPart,
  ) {}

  get id(): string {
    return (this.values as Partial<ConfigPiece>).id ?? '';
  }

  /** The registry name of a piece. Records have none. */
  get kind(): string {
    return (this.values as Partial<ConfigPiece>).pieceName ?? '';
  }

  get inheritData(): InheritData {
    return (this.values as Partial<ConfigPiece>).inheritData ?? {};
  }

  /** The piece that is saved as a whole. */
  get root(): EditedPart {
    return this.around?.root ?? this;
  }

  /** How many properties differ from what they were, here and in the parts below. */
  get changeCount(): number {
    const parts = [...this.parts].filter(([values]) => this.holds(values));
    return parts.reduce((sum, [, part]) => sum + part.changeCount, this.firstValues.size);
  }

  isChanged(property: string): boolean {
    return this.firstValues.has(property);
  }

  read(property: string): unknown {
    return (this.values as Values)[property];
  }

  readList(property: string): readonly object[] {
    return (this.read(property) as object[] | null | undefined) ?? [];
  }

  write(property: string, value: unknown): void {
    const first = this.firstValues.has(property)
      ? this.firstValues.get(property)
      : this.read(property);
    const isAsBefore = isSame(value, first);
    (this.values as Values)[property] = isAsBefore ? first : value;
    if (isAsBefore) {
      this.firstValues.delete(property);
    } else {
      this.firstValues.set(property, first);
    }
  }

  /** A piece or record that this one holds. */
  part(values: object): EditedPart {
    const known = this.parts.get(values);
    const part = known ?? new EditedPart(values, this);
    this.parts.set(values, part);
    return part;
  }

  /** Whether the property takes its value from the origin, and can't be edited therefore. */
  follows(property: string): boolean {
    const { origin, fields } = this.inheritData;
    return !!origin && fields?.[property] === true;
  }

  private holds(values: object): boolean {
    return Object.values(this.values).some(
      (value) => value === values || (Array.isArray(value) && value.includes(values)),
    );
  }
}

/** A field that is emptied again holds what it held when it was empty. */
function isSame(one: unknown, other: unknown): boolean {
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, index) => item === other[index]);
  }
  const isEmpty = [one, other].every((value) => value === '' || (value ?? null) === null);
  return one === other || isEmpty;
}
