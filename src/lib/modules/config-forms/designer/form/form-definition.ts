import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';

/** A value that the user picks: what he reads, and what is stored. */
export type Choice = readonly [label: string, value: unknown];

/** How a field shows its value: "translation" is a key or a text, "code" an expression or a name. */
export type FieldKind = 'text' | 'code' | 'translation' | 'style' | 'choice' | 'tick';

/** One property of a piece in its form. */
export interface FieldDefinition<Property extends string = string> {
  readonly kind: FieldKind;
  readonly property: Property;
  readonly label: string;
  readonly help?: string;
  readonly choices?: readonly Choice[];
}

export interface PanelDefinition<Property extends string = string> {
  readonly title: string;
  readonly fields: readonly FieldDefinition<Property>[];
}

/** The form of a kind, as a table. */
export interface FormDefinition<Property extends string = string> {
  readonly heading: string;
  readonly left: readonly PanelDefinition<Property>[];
  readonly right: readonly PanelDefinition<Property>[];
}

/** Makes the form of a piece. Its properties are checked against those of the piece. */
export function formOf<Piece extends ConfigPiece>(
  heading: string,
  panels: Partial<Pick<FormDefinition<Extract<keyof Piece, string>>, 'left' | 'right'>>,
): FormDefinition {
  return { heading, left: [], right: [], ...panels };
}

export function panel<Property extends string>(
  title: string,
  fields: FieldDefinition<Property>[],
): PanelDefinition<Property> {
  return { title, fields };
}

export const text = fieldOf('text');
/** A name or an expression, which machines read. */
export const code = fieldOf('code');
/** A text that may be a translation key. */
export const translation = fieldOf('translation');
/** Names of style classes. */
export const style = fieldOf('style');
export const tick = fieldOf('tick');

export function choice<Property extends string>(
  property: Property,
  label: string,
  choices: readonly Choice[],
  help?: string,
): FieldDefinition<Property> {
  return { kind: 'choice', property, label, choices, help };
}

function fieldOf(kind: FieldKind) {
  return <Property extends string>(
    property: Property,
    label: string,
    help?: string,
  ): FieldDefinition<Property> => ({ kind, property, label, help });
}
