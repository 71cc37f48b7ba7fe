/*
 * Rebuilds stored configuration data, in which a piece is a pair of class and object, as instances
 * of the classes behind those names. decode walks through the value and hands each stored piece to
 * createObject, which decodes the contents and passes them to createClass. That looks in the four
 * tables first and then among the fixed pieces. Texts on the way can have global variables
 * replaced, which come from StaticConfig. All state is static, so the tables must be filled before
 * anything is decoded.
 */
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { ReadVariable } from '#lib/config-management/model/global-pieces/read-variable';
import { TransitionManager } from '#lib/config-management/model/global-pieces/transition-manager';
import { WriteVariable } from '#lib/config-management/model/global-pieces/write-variable';
import type {
  ActionRegistryEntry,
  ConfigHelperRegistryEntry,
  DeclarationTable,
  ElementRegistryEntry,
  PageRegistryEntry,
} from '#lib/config-management/model/registries/registry-entry';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { GlobalVariable, StoredPiece } from '#lib/documents/config-document';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';

/** Kinds that old configurations still hold, and that mean nothing any more. */
export const RETIRED_KINDS = ['Lock', 'Log', 'Synchro', 'Cognito', 'BottomAlignContainer'];

/** The pieces of the global settings, which no table declares. */
const FIXED_PIECES = new Map<string, (decodedObject: DecodedObject) => object>([
  ['ProjectGlobalConfig', (decodedObject) => new ProjectGlobalConfig(decodedObject)],
  ['DatabaseManager', (decodedObject) => new DatabaseManager(decodedObject)],
  ['TransitionManager', (decodedObject) => new TransitionManager(decodedObject)],
  ['ApiHeader', (decodedObject) => new ApiHeader(decodedObject)],
  ['ReadVariable', (decodedObject) => new ReadVariable(decodedObject)],
  ['WriteVariable', (decodedObject) => new WriteVariable(decodedObject)],
  ['CognitoIdentity', (decodedObject) => new CognitoIdentity(decodedObject)],
  ...RETIRED_KINDS.map((name): [string, () => object] => [name, () => ({})]),
]);

/** Turns stored configuration data into live objects. */
export class StaticDecoder {
  // The element module fills the tables at start-up.
  static elementDeclarations: DeclarationTable<ElementRegistryEntry> = [];
  /**
   * The entries here hold their class under action, where the other tables have definition.
   */
  static actionDeclarations: DeclarationTable<ActionRegistryEntry> = [];
  static configHelperDeclarations: DeclarationTable<ConfigHelperRegistryEntry> = [];
  static pagesDeclarations: DeclarationTable<PageRegistryEntry> = [];

  /** Rebuilds the value with a live piece for each stored one. The value itself is not changed. */
  static configDecodeRec<Decoded = unknown>(
    value: unknown,
    applyGlobalVariables: boolean,
  ): Decoded {
    // The type is the caller's claim; nothing compares it with the decoded value.
    return this.decode(value, applyGlobalVariables) as Decoded;
  }

  /**
   * The contents are decoded first, so nested pieces are already live when the constructor of the
   * outer one receives them.
   */
  static createObject<Piece = ConfigPiece>(
    storedPiece: StoredPiece<object>,
    applyGlobalVariables: boolean,
  ): Piece {
    const decodedObject = this.decode(storedPiece.object, applyGlobalVariables);
    return this.createClass(storedPiece.class, decodedObject as DecodedObject);
  }

  /** Makes a piece by its registry name, complete with its defaults. */
  static createClass<Piece = ConfigPiece>(name: string, decodedObject: DecodedObject): Piece {
    // The fixed pieces are tried only when no table has the name. createFixedPiece throws when it
    // lacks the name too, so an unknown kind does not come out as undefined.
    return (this.createDeclaredPiece(name, decodedObject) ??
      this.createFixedPiece(name, decodedObject)) as Piece;
  }

  /** Replaces the variables that the text holds, one after the other in their listed order. */
  static appliesGlobalVariables(text: string): string {
    // Without settings the list holds one undefined, which the filter drops along with empty
    // search values. The filter looks at the text as it came and finishes before the first
    // replacement: if %%outer%% stands for [%%a%%], a text of just %%outer%% ends as [%%a%%]. The
    // replacement is passed as a function so that $& in it stays literal.
    return [StaticConfig.globalConfigEdited?.globalVariables]
      .flat()
      .filter((variable) => variable?.searchValue && text.includes(variable.searchValue))
      .reduce(
        (replaced, variable) =>
          replaced.replaceAll(variable.searchValue, () => this.getReplacement(variable)),
        text,
      );
  }

  /** The `className` of the kind that is registered under the name. */
  static getClassName(name: string): string {
    const entry = this.findDeclaration(name);
    if (!entry) {
      throw new Error(`config name ${name} is not knowned`);
    }
    return entry.className;
  }

  /** Whether there can be a piece of that name. */
  static knows(name: string): boolean {
    // Accepts more than getClassName, which looks in the tables alone: fixed and retired names
    // count here as well.
    return !!this.findDeclaration(name) || FIXED_PIECES.has(name);
  }

  /**
   * Keeps the same order of tables as createDeclaredPiece, so that both settle on the same entry
   * when two tables share a name.
   */
  private static findDeclaration(name: string): { className: string } | undefined {
    return (
      findEntry(this.elementDeclarations, name) ??
      findEntry(this.actionDeclarations, name) ??
      findEntry(this.configHelperDeclarations, name) ??
      findEntry(this.pagesDeclarations, name)
    );
  }

  private static decode(value: unknown, applyGlobalVariables: boolean): unknown {
    if (typeof value === 'string') {
      // A text without %% stays untouched even if a search value occurs in it. A variable for
      // a.b(c) therefore applies only where the text also has %% somewhere.
      return applyGlobalVariables && value.includes('%%')
        ? this.appliesGlobalVariables(value)
        : value;
    }
    if (typeof value !== 'object' || value === null) {
      return value;
    }
    if (Array.isArray(value)) {
      return value.map((item) => this.decode(item, applyGlobalVariables));
    }
    // Has to come before the copying of records below, which would leave a piece as a plain pair
    // of class and object.
    if (isStoredPiece(value)) {
      return this.createObject(value, applyGlobalVariables);
    }
    const values = value as DecodedObject;
    const record: DecodedObject = {};
    for (const key of Object.keys(values)) {
      // Keys are taken over as they are and in their order; variables apply to values only.
      record[key] = this.decode(values[key], applyGlobalVariables);
    }
    return record;
  }

  /**
   * Undefined means that no table has the name, and sends createClass on to the fixed pieces.
   * Elements come first, so a config helper with the name of an element is not reached.
   */
  private static createDeclaredPiece(
    name: string,
    decodedObject: DecodedObject,
  ): ConfigPiece | undefined {
    const element = findEntry(this.elementDeclarations, name);
    if (element) {
      const piece = new element.definition(decodedObject);
      // Only elements get a component; the other kinds have none to show.
      piece.kindComponent = element.component;
      piece.relatedConfigFormComponent = element.configFormComponent;
      return this.completePiece(piece, name, decodedObject);
    }
    const action = findEntry(this.actionDeclarations, name);
    if (action) {
      const piece = new action.action(decodedObject);
      piece.relatedConfigFormComponent = action.configFormComponent;
      return this.completePiece(piece, name, decodedObject);
    }
    const configHelper = findEntry(this.configHelperDeclarations, name);
    if (configHelper) {
      const piece = new configHelper.definition(decodedObject);
      piece.relatedConfigFormComponent = configHelper.configFormComponent;
      return this.completePiece(piece, name, decodedObject);
    }
    const page = findEntry(this.pagesDeclarations, name);
    return page && this.completePiece(new page.definition(decodedObject), name, decodedObject);
  }

  /**
   * The last step for each declared piece. Fixed pieces skip it, so they get no pieceName here and
   * their defaults have to come from their own constructors.
   */
  private static completePiece(
    piece: ConfigPiece,
    name: string,
    decodedObject: DecodedObject,
  ): ConfigPiece {
    piece.pieceName = name;
    AttributeManager.applyDefaultValues(piece, decodedObject);
    return piece;
  }

  private static createFixedPiece(name: string, decodedObject: DecodedObject): object {
    const create = FIXED_PIECES.get(name);
    if (!create) {
      // Printed before the throw, so that the console shows which names the tables hold. An empty
      // list points to a table that was not filled.
      console.log('elementDeclaration', namesOf(this.elementDeclarations));
      console.log('actionDeclarations', namesOf(this.actionDeclarations));
      console.log('configHelperDeclarations', namesOf(this.configHelperDeclarations));
      console.log('pagesDeclarations', namesOf(this.pagesDeclarations));
      throw new Error(`Type ${name} is not defined (createClass issue)`);
    }
    return create(decodedObject);
  }

  /**
   * For onTag the global value is the one whose key equals the search value. If there is none, a
   * notice appears in the text, while an empty value is used as it is. Any other type gives back
   * the search value and so leaves the text unchanged.
   */
  private static getReplacement({ type, searchValue, replaceValue }: GlobalVariable): string {
    switch (type) {
      case 'static':
        return replaceValue ?? '';
      case 'onTag': {
        const globalValue = StaticConfig.config.globalValues.find(
          (each) => each?.key === searchValue,
        );
        return globalValue?.value ?? `no global value on current tag for ${searchValue}`;
      }
      default:
        return searchValue;
    }
  }
}

// The global settings make an empty action list, and the decoder makes the global settings.
ProjectGlobalConfig.createActionList = () => StaticDecoder.createClass('ActionList', {});

/**
 * Both keys must be present, whatever they hold: a record with only a class is plain data.
 */
export function isStoredPiece(value: unknown): value is StoredPiece {
  return typeof value === 'object' && value !== null && 'class' in value && 'object' in value;
}

/** The entries of each table by name: every piece of a project is looked up, and again at each save. */
const entriesByName = new WeakMap<object, Map<string, unknown>>();

/**
 * The map is built at the first lookup and kept with the array. Entries added to the same array
 * later would not be found, so change a table by assigning a new array.
 */
function findEntry<Entry extends { name: string }>(
  table: DeclarationTable<Entry>,
  name: string,
): Entry | undefined {
  let entries = entriesByName.get(table);
  if (!entries) {
    // Of entries with the same name the first counts.
    const named = table.filter((entry) => !!entry).reverse();
    // A Map keeps the last entry for a repeated key, hence the reversed order: of A and B with one
    // name, B goes in first and A replaces it. The filter has already made a copy, so the table
    // itself keeps its order.
    entries = new Map(named.map((entry) => [entry.name, entry]));
    entriesByName.set(table, entries);
  }
  return entries.get(name) as Entry | undefined;
}

/**
 * An undefined entry turns into an empty list, which flatMap drops.
 */
function namesOf(table: DeclarationTable<{ name: string }>): string[] {
  return table.flatMap((entry) => entry?.name ?? []);
}
