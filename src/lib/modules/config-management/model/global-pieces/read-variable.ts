import type { FlowReadVariable, StoredPiece } from '#lib/documents/config-document';
import { withSetFields } from './set-fields';

/** A value that a page receives from a flow when it opens. */
export class ReadVariable implements Partial<FlowReadVariable> {
  type?: FlowReadVariable['type'];
  value?: unknown;
  key?: string;
  /** The flow variable that holds the local id of a document, and the document's table. */
  id?: string;
  table?: string;

  constructor(decodedObject: Partial<FlowReadVariable> = {}) {
    this.type = decodedObject.type;
    this.value = decodedObject.value;
    this.key = decodedObject.key;
    this.id = decodedObject.id;
    this.table = decodedObject.table;
  }

  getAttributes(): StoredPiece<Partial<FlowReadVariable>> {
    const { type, value, key, id, table } = this;
    return { class: 'ReadVariable', object: withSetFields({ type, value, key, id, table }) };
  }
}
