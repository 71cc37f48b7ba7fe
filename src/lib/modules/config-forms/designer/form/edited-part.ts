import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { InheritData } from '#lib/documents/config-document';

type Values = Record<string, unknown>;

/** A piece or a record in its form, with what was changed in it since the form opened. */
export class EditedPart {
  /** What the properties held before they were changed. */
  private readonly firstValues = new Map<string, unknown>();
  /** What the origin gave since. */
  private readonly givenValues = new Map<string, unknown>();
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
    return this.heldParts.reduce((sum, part) => sum + part.changeCount, this.firstValues.size);
  }

  /** This part and all below it that were looked at. */
  get allParts(): EditedPart[] {
    return [this, ...this.heldParts.flatMap((part) => part.allParts)];
  }

  /** Puts a question of a form's table, which is about the values here and those around them. */
  ask<Answer>(question: (values: never, ...around: (object | undefined)[]) => Answer): Answer {
    return question(this.values as never, this.around?.values, this.around?.around?.values);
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

  /** Brings other values in step with one that was written. They count as changed, too. */
  adjust(bringInStep: (values: never) => void): void {
    const values = this.values as Values;
    const adjusted = { ...values };
    bringInStep(adjusted as never);
    for (const name of Object.keys(values).concat(Object.keys(adjusted))) {
      if (adjusted[name] !== values[name]) {
        this.write(name, adjusted[name]);
        // An emptied value may mean something else than a missing one here.
        values[name] = adjusted[name];
      }
    }
  }

  /** Writes what the origin gave, which makes no value of one's own. */
  take(property: string, value: unknown): void {
    this.write(property, value);
    this.givenValues.set(property, this.read(property));
  }

  /** Whether the value was changed here, in place of a value that the origin gave. */
  isOwn(property: string): boolean {
    const value = this.read(property);
    const isReplaced = this.givenValues.has(property)
      ? !isSame(value, this.givenValues.get(property))
      : this.isChanged(property);
    return (
      isReplaced || this.heldParts.some((part) => part.changeCount > 0 && holds(value, part.values))
    );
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

  private get heldParts(): EditedPart[] {
    const held = Object.values(this.values);
    return [...this.parts.values()].filter(({ values }) =>
      held.some((value) => holds(value, values)),
    );
  }
}

function holds(value: unknown, part: object): boolean {
  return value === part || (Array.isArray(value) && value.includes(part));
}

/** A field that is emptied again holds what it held when it was empty. Numbers are typed as text. */
function isSame(one: unknown, other: unknown): boolean {
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, index) => item === other[index]);
  }
  const isEmpty = [one, other].every((value) => value === '' || (value ?? null) === null);
  const isNumber = [one, other].some((value) => typeof value === 'number');
  return one === other || isEmpty || (isNumber && String(one) === String(other));
}
