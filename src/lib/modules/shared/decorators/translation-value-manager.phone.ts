/** A phone has no designer, so it keeps no list of translation properties. */
export class TranslationValueManager {
  static register(_className: string, _property: string): void {
    // Nothing on a phone asks for them.
  }

  static getTranslationProperties(_classNames: readonly string[]): string[] {
    return [];
  }
}
