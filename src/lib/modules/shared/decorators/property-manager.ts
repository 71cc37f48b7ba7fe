import { DefinitionExtendsManager } from './definition-extends-manager';

export type PropertyKind = 'simple' | 'inheritable' | 'configPiece';
export type ConfigPieceKind = 'single' | 'multi';

/** The values of a stored piece, its child pieces already live. */
export type DecodedObject = Record<string, unknown>;

/** Makes a default from the values of the piece that lacks it. */
export type DefaultFactory = (decodedObject: DecodedObject) => unknown;
export type PropertyDefault =
  DefaultFactory | string | number | boolean | null | readonly unknown[] | Record<string, unknown>;

/** One declared property. Without a default it stores empty texts and lists, with null it does not. */
export interface PropertyRecord {
  name: string;
  type: PropertyKind;
  defaultValue?: PropertyDefault;
  configPieceType?: ConfigPieceKind;
}

/** What a class and its ancestors declare, in the order that every lookup gives. */
interface ClassProperties {
  all: readonly PropertyRecord[];
  simple: readonly PropertyRecord[];
  inheritable: readonly PropertyRecord[];
  configPiece: readonly PropertyRecord[];
  inheritableNames: readonly string[];
  configPieceNames: readonly string[];
}

/** The properties that each piece class declares, by class name. */
export class PropertyManager {
  static readonly simpleProperties = new Map<string, PropertyRecord[]>();
  static readonly inheritableProperties = new Map<string, PropertyRecord[]>();
  static readonly configPieceProperties = new Map<string, PropertyRecord[]>();

  private static readonly withExtension = new Map<string, ClassProperties>();
  private static knownExtensions = 0;

  static register(className: string, property: PropertyRecord): void {
    const registry = this.registryOf(property.type);
    registry.set(className, [...(registry.get(className) ?? []), property]);
    this.withExtension.clear();
  }

  /** The properties of the class, then of each ancestor. */
  static getPropertiesForClassWithExtension(
    className: string,
    type?: PropertyKind,
  ): readonly PropertyRecord[] {
    return this.getClassProperties(className)[type ?? 'all'];
  }

  static getInheritablePropertiesForClassWithExtension(className: string): readonly string[] {
    return this.getClassProperties(className).inheritableNames;
  }

  static getInheritableDataForClassWithExtension(className: string): readonly PropertyRecord[] {
    return this.getClassProperties(className).inheritable;
  }

  static getConfigPiecePropertiesForClassWithExtension(className: string): readonly string[] {
    return this.getClassProperties(className).configPieceNames;
  }

  static getProperties(classNames: readonly string[], type?: PropertyKind): PropertyRecord[] {
    return classNames.flatMap((className) => this.getPropertiesForOneClass(className, type));
  }

  static getPropertiesForOneClass(className: string, type?: PropertyKind): PropertyRecord[] {
    const types: PropertyKind[] = type ? [type] : ['simple', 'inheritable', 'configPiece'];
    return types.flatMap((each) => this.registryOf(each).get(className) ?? []);
  }

  /** Decoding and every tree walk ask this for each piece, so the answer is kept. */
  private static getClassProperties(className: string): ClassProperties {
    if (!className) {
      throw new Error('className should be defined');
    }
    if (this.knownExtensions !== DefinitionExtendsManager.declarationCount) {
      this.withExtension.clear();
      this.knownExtensions = DefinitionExtendsManager.declarationCount;
    }
    const known = this.withExtension.get(className);
    if (known) {
      return known;
    }
    const properties = this.collectClassProperties(className);
    this.withExtension.set(className, properties);
    return properties;
  }

  private static collectClassProperties(className: string): ClassProperties {
    const classNames = [className, ...DefinitionExtendsManager.getParents(className)];
    const inheritable = this.getProperties(classNames, 'inheritable');
    const configPiece = this.getProperties(classNames, 'configPiece');
    return {
      all: this.getProperties(classNames),
      simple: this.getProperties(classNames, 'simple'),
      inheritable,
      configPiece,
      inheritableNames: inheritable.map((property) => property.name),
      configPieceNames: configPiece.map((property) => property.name),
    };
  }

  private static registryOf(type: PropertyKind): Map<string, PropertyRecord[]> {
    switch (type) {
      case 'simple':
        return this.simpleProperties;
      case 'inheritable':
        return this.inheritableProperties;
      case 'configPiece':
        return this.configPieceProperties;
    }
  }
}
