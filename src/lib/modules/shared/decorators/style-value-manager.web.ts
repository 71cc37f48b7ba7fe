import { DefinitionExtendsManager } from './definition-extends-manager';

/** The properties that hold style class names, by class name. The designer's style tools read it. */
export class StyleValueManager {
  static readonly fields = new Map<string, string[]>();

  static register(className: string, property: string): void {
    this.fields.set(className, [...this.getStylePropertiesForOneClass(className), property]);
  }

  /** The style properties of the class, then of each ancestor. */
  static getStylePropertiesForClassWithExtension(className: string): string[] {
    return this.getStyleProperties([className, ...DefinitionExtendsManager.getParents(className)]);
  }

  static getStyleProperties(classNames: readonly string[]): string[] {
    return classNames.flatMap((className) => this.getStylePropertiesForOneClass(className));
  }

  static getStylePropertiesForOneClass(className: string): string[] {
    return this.fields.get(className) ?? [];
  }
}
