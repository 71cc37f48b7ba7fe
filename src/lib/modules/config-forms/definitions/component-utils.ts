const ID_LENGTH = 8;

export class ComponentUtils {
  /** A random text of lower-case letters and digits that makes a piece id unique. */
  static generateId(): string {
    const randomBytes = crypto.getRandomValues(new Uint8Array(ID_LENGTH));
    return Array.from(randomBytes, (byte) => (byte % 36).toString(36)).join('');
  }

  /** A new id for a piece of that registry name. */
  static generatePieceId(pieceName: string): string {
    return `${pieceName}-${this.generateId()}`;
  }
}
