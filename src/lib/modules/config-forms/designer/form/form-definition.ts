import type { Type } from '@angular/core';
import type { EditedPart } from './edited-part';

/** A value that the user picks: what he reads, and what is stored. */
export type Choice = readonly [label: string, value: unknown];

/**
 * How a field shows its value: "translation" is a key or a text, "code" an expression or a
 * name, "css" a whole style sheet. Numbers are stored as they are typed. "names" is a list in
 * one line, parted by commas.
 */
export type FieldKind =
  | 'text'
  | 'lines'
  | 'code'
  | 'css'
  | 'number'
  | 'secret'
  | 'names'
  | 'translation'
  | 'style'
  | 'choice'
  | 'tick';

/** Looks at what the form edits, at the piece around it, and at the one around that. */
export type Question<Values, Answer> = (
  values: Values,
  around: object | undefined,
  outside: object | undefined,
) => Answer;

interface Settings<Values> {
  readonly help?: string;
  /** What is hidden keeps its value. */
  readonly shownWhen?: Question<Values, unknown>;
}

interface FieldSettings<Values> extends Settings<Values> {
  readonly enabledWhen?: Question<Values, unknown>;
  /** Has no use-parent box: a change makes the value the piece's own. */
  readonly isOwn?: boolean;
  /** Has no use-parent box, but follows the origin while this property does. */
  readonly followsWith?: Property<Values>;
  /** What follows the origin by the one box of this field, with the values that it has once it is set free. */
  readonly freeValues?: Readonly<Record<string, unknown>>;
  /** Brings other values of the record in step. */
  afterChange?(values: Values): void;
  /** A style model can fill it. */
  readonly isModelled?: boolean;
  readonly placeholder?: string;
  /** Names that are there already, to choose from while one is typed. */
  readonly proposals?: Question<Values, readonly string[]>;
}

type Label<Values> = string | Question<Values, string>;

type Choices<Values> = readonly Choice[] | Question<Values, readonly Choice[]>;

/** One property in its form. */
export interface FieldDefinition<Values = never> extends FieldSettings<Values> {
  readonly item: 'field';
  readonly kind: FieldKind;
  readonly property: Extract<keyof Values, string>;
  readonly label: Label<Values>;
  readonly choices?: Choices<Values>;
}

/** How the pieces or records of a list are shown: open, in a line or two each, or closed under a title. */
export interface ListSettings<Values> extends Settings<Values> {
  readonly title?: string;
  readonly addText: string;
  /** Says what a closed item is about. Without this, items are open and take a line or two. */
  readonly describe?: Question<never, string>;
}

/** The child pieces of a property, each with the form of its kind. */
export interface PiecesDefinition<Values = never> extends ListSettings<Values> {
  readonly item: 'pieces';
  readonly property: Extract<keyof Values, string>;
  /** The registry names that can be added. With several, the designer chooses. */
  readonly kinds: readonly string[] | (() => readonly string[]);
  readonly chooseText?: string;
  /** The choices are no kinds, but what a property of the new piece, which is always of one kind, holds. */
  readonly kindNames?: { readonly kind: string; readonly property: string };
  /** What a new piece begins with. */
  readonly firstValues?: object;
  /** A class for the line of a piece. */
  readonly markOf?: Question<never, string>;
  /** By `queueOrder`. */
  readonly isSorted?: boolean;
  /** The list as a whole can follow the origin. */
  readonly hasParentBox?: boolean;
}

/** The one child piece of a property. */
export interface PieceDefinition<Values = never> extends Settings<Values> {
  readonly item: 'piece';
  readonly property: Extract<keyof Values, string>;
  readonly kind: string;
  readonly title?: string;
  /** Offers to add and remove it. Without, a missing piece is made. */
  readonly addText?: string;
  /** What of it is edited here, in the place of the form of its kind. */
  readonly items?: readonly FormItem[];
}

/** A record that the property always holds, with its own items. */
export interface InnerDefinition<Values = never> extends Settings<Values> {
  readonly item: 'inner';
  readonly property: Extract<keyof Values, string>;
  readonly items: readonly FormItem[];
}

/** Plain records in a list. */
export interface RecordsDefinition<Values = never> extends ListSettings<Values> {
  readonly item: 'records';
  readonly property: Extract<keyof Values, string>;
  readonly items: readonly FormItem[];
  readonly createRecord: () => object;
  readonly hasParentBox?: boolean;
  readonly canBeDismissed?: boolean;
}

/** Plain texts in a list. */
export interface TextsDefinition<Values = never> extends Settings<Values> {
  readonly item: 'texts';
  readonly property: Extract<keyof Values, string>;
  readonly title: string;
  readonly addText: string;
  readonly placeholder: string;
}

/** Items side by side. */
export interface LineDefinition<Values = never> {
  readonly item: 'line';
  readonly items: readonly FormItem<Values>[];
}

export interface GroupDefinition<Values = never> extends Settings<Values> {
  readonly item: 'group';
  readonly title: string;
  readonly items: readonly FormItem<Values>[];
}

/** A text between the fields. */
export interface NoteDefinition<Values = never> extends Settings<Values> {
  readonly item: 'note';
  readonly text: string | Question<Values, string | undefined>;
  readonly isWarning?: boolean;
}

/** Values that go together, mostly style classes. */
export interface StyleModel {
  readonly id: string;
  readonly name: string;
  readonly values: Readonly<Record<string, string>>;
}

/** Offers to fill the fields beside it that a style model may fill. */
export interface ModelsDefinition {
  readonly item: 'models';
  readonly models: readonly StyleModel[];
}

/** For what no table can say: a component with the input `part`. */
export interface SlotDefinition {
  readonly item: 'slot';
  readonly component: Type<{ part: EditedPart }>;
}

/** Panels side by side. */
export interface ColumnsDefinition<Values = never> {
  readonly item: 'columns';
  readonly columns: readonly (readonly PanelDefinition<Values>[])[];
}

export type FormItem<Values = never> =
  | FieldDefinition<Values>
  | PiecesDefinition<Values>
  | PieceDefinition<Values>
  | RecordsDefinition<Values>
  | InnerDefinition<Values>
  | TextsDefinition<Values>
  | LineDefinition<Values>
  | GroupDefinition<Values>
  | NoteDefinition<Values>
  | ColumnsDefinition<Values>
  | ModelsDefinition
  | SlotDefinition;

export interface PanelDefinition<Values = never> extends Settings<Values> {
  readonly title: string;
  /** Stands behind the title. */
  readonly mark?: Question<Values, string>;
  /** Closed at first, and built when it is opened. */
  readonly isClosed?: boolean;
  readonly items: readonly FormItem<Values>[];
}

/**
 * The form of a kind, as a table: panels in two columns, or items over the whole width, which is what small
 * pieces in lists have.
 */
export interface FormDefinition<Values = never> {
  readonly heading?: string | Question<Values, string>;
  readonly hasNoGeneralPanel?: boolean;
  readonly left?: readonly PanelDefinition<Values>[];
  readonly right?: readonly PanelDefinition<Values>[];
  readonly below?: readonly FormItem<Values>[];
}

type Property<Values> = Extract<keyof Values, string>;

/** Makes the form of a piece. Its properties are checked against those of the piece. */
export function formOf<Values>(form: FormDefinition<Values>): FormDefinition<Values> {
  return form;
}

/** Items that several forms share. */
export function itemsOf<Values>(items: readonly FormItem<Values>[]): readonly FormItem<Values>[] {
  return items;
}

export function panel<Values>(
  title: string,
  items: readonly FormItem<Values>[],
  settings?: Omit<PanelDefinition<Values>, 'title' | 'items'>,
): PanelDefinition<Values> {
  return { title, items, ...settings };
}

export const text = fieldOf('text');
export const lines = fieldOf('lines');
export const code = fieldOf('code');
export const css = fieldOf('css');
export const number = fieldOf('number');
export const secret = fieldOf('secret');
export const names = fieldOf('names');
export const translation = fieldOf('translation');
export const style = fieldOf('style');
export const tick = fieldOf('tick');

export function choice<Values>(
  property: Property<Values>,
  label: string,
  choices: Choices<Values>,
  settings?: FieldSettings<Values>,
): FieldDefinition<Values> {
  return { item: 'field', kind: 'choice', property, label, choices, ...settings };
}

export function pieces<Values>(
  property: Property<Values>,
  settings: Omit<PiecesDefinition<Values>, 'item' | 'property'>,
): PiecesDefinition<Values> {
  return { item: 'pieces', property, ...settings };
}

export function piece<Values>(
  property: Property<Values>,
  settings: Omit<PieceDefinition<Values>, 'item' | 'property'>,
): PieceDefinition<Values> {
  return { item: 'piece', property, ...settings };
}

export function records<Values>(
  property: Property<Values>,
  settings: Omit<RecordsDefinition<Values>, 'item' | 'property'>,
): RecordsDefinition<Values> {
  return { item: 'records', property, ...settings };
}

export function inner<Values>(
  property: Property<Values>,
  items: readonly FormItem[],
  settings?: Settings<Values>,
): InnerDefinition<Values> {
  return { item: 'inner', property, items, ...settings };
}

export function texts<Values>(
  property: Property<Values>,
  settings: Omit<TextsDefinition<Values>, 'item' | 'property'>,
): TextsDefinition<Values> {
  return { item: 'texts', property, ...settings };
}

export function line<Values>(...items: FormItem<Values>[]): LineDefinition<Values> {
  return { item: 'line', items };
}

export function group<Values>(
  title: string,
  items: readonly FormItem<Values>[],
  settings?: Settings<Values>,
): GroupDefinition<Values> {
  return { item: 'group', title, items, ...settings };
}

export function note<Values>(
  content: NoteDefinition<Values>['text'],
  settings?: Omit<NoteDefinition<Values>, 'item' | 'text'>,
): NoteDefinition<Values> {
  return { item: 'note', text: content, ...settings };
}

export function slot(component: SlotDefinition['component']): SlotDefinition {
  return { item: 'slot', component };
}

function fieldOf(kind: FieldKind) {
  return <Values>(
    property: Property<Values>,
    label: Label<Values>,
    settings?: FieldSettings<Values>,
  ): FieldDefinition<Values> => ({ item: 'field', kind, property, label, ...settings });
}
