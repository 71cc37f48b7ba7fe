/** A phone has no designer, so it keeps no list of style properties. */
export class StyleValueManager {
  static register(_className: string, _property: string): void {
    // Nothing on a phone asks for them.
  }

  static getStylePropertiesForClassWithExtension(_className: string): string[] {
    return [];
  }
}
