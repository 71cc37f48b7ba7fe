/** The properties that hold a translation key, by class name. The designer's translation tools read it. */
export class TranslationValueManager {
  static readonly fields = new Map<string, string[]>();

  static register(className: string, property: string): void {
    this.fields.set(className, [...this.getTranslationPropertiesForOneClass(className), property]);
  }

  /** The translation properties of each named class, without those of its ancestors. */
  static getTranslationProperties(classNames: readonly string[]): string[] {
    return classNames.flatMap((className) => this.getTranslationPropertiesForOneClass(className));
  }

  static getTranslationPropertiesForOneClass(className: string): string[] {
    return this.fields.get(className) ?? [];
  }
}
