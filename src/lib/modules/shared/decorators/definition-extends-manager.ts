const MAXIMUM_DEPTH = 10;

/** The parent classes that each piece class names, by class name. */
export class DefinitionExtendsManager {
  static readonly extensions = new Map<string, readonly string[]>();

  /** Grows with each declaration, so that answers built on the parents know when they are out of date. */
  static declarationCount = 0;

  /** A second declaration of a class replaces its first. */
  static register(className: string, parents: readonly string[]): void {
    this.extensions.set(className, parents);
    this.declarationCount++;
  }

  /** The ancestors of the class: each parent is followed at once by its own ancestors. */
  static getParents(className: string): string[] {
    return this.collectParents(className, MAXIMUM_DEPTH);
  }

  private static collectParents(className: string, depth: number): string[] {
    const parents = this.extensions.get(className);
    if (!parents) {
      return [];
    }
    if (depth === 0) {
      throw new Error(
        `class ${className} not found.\n            This is probably because a defintion class ` +
          `that extends ${className} as not method "public get className(): string"`,
      );
    }
    return parents.flatMap((parent) => [parent, ...this.collectParents(parent, depth - 1)]);
  }
}
