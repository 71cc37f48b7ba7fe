import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';
import type { ClassOnDemand } from './class-on-demand';
import type { KindComponent, PieceComponent } from './kind-component';

/** A piece class, made with the values of the stored piece, its child pieces already live. */
export type PieceClass = new (decodedObject: DecodedObject) => ConfigPiece;

/** What the decoder knows of one kind of piece. */
interface RegistryEntry {
  /** The registry name, stored as the `class` of a piece. */
  name: string;
  /** The class's own `className`; some kinds are registered under another name. */
  className: string;
  /** The designer's form, absent on a phone and until the designer is loaded. */
  configFormComponent?: PieceComponent;
}

export type ElementType = 'block' | 'question';

export type ElementCategory =
  | 'basic'
  | 'config-manager'
  | 'container'
  | 'form'
  | 'list'
  | 'media'
  | 'synchro'
  | 'table'
  | 'collection'
  | 'question';

export interface ElementRegistryEntry extends RegistryEntry {
  definition: PieceClass;
  component: KindComponent;
  /** Whether the component merely draws, so that nobody misses it before it is seen. */
  canWait?: boolean;
  elementType: ElementType;
  /** The group of the designer's palette. */
  elementCategory: ElementCategory;
}

export interface ActionRegistryEntry extends RegistryEntry {
  action: PieceClass;
  /** What it runs with, if that can wait for the first page that has the action. */
  onDemand?: ClassOnDemand<unknown>;
}

export interface ConfigHelperRegistryEntry extends RegistryEntry {
  definition: PieceClass;
}

export interface PageRegistryEntry extends Omit<RegistryEntry, 'configFormComponent'> {
  definition: PieceClass;
  component: PieceComponent;
}

/** A registered list; the decoder skips its empty places. */
export type DeclarationTable<Entry> = readonly (Entry | null | undefined)[];
