import type { InheritData } from '#lib/documents/config-document';

export type { InheritData } from '#lib/documents/config-document';

export class InheritUtils {
  /** The record of a piece that follows no origin. */
  static initializeInheritData(decodedObject: Record<string, unknown>): InheritData {
    const fields: Record<string, boolean> = {};
    for (const name of Object.keys(decodedObject)) {
      fields[name] = false;
    }
    return { origin: '', fields };
  }
}
