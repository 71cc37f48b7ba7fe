/** Which origin a piece follows, and with which properties. Only the designer resolves it. */
export interface InheritData {
  origin?: string | null;
  fields?: Record<string, boolean>;
  isOrigin?: boolean;
  originLabel?: string;
}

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
