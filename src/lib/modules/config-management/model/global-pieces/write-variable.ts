/*
 * Takes the known fields of a decoded flow variable and gives them back in stored form, wrapped
 * with the class name.
 */
import type { FlowWriteVariable, StoredPiece } from '#lib/documents/config-document';
import { withSetFields } from './set-fields';

/** A value that a flow keeps when a page is left. */
export class WriteVariable implements Partial<FlowWriteVariable> {
  type?: FlowWriteVariable['type'];
  value?: unknown;
  key?: string;
  databaseElement?: FlowWriteVariable['databaseElement'];

  constructor(decodedObject: Partial<FlowWriteVariable> = {}) {
    this.type = decodedObject.type;
    this.value = decodedObject.value;
    this.key = decodedObject.key;
    this.databaseElement = decodedObject.databaseElement;
  }

  getAttributes(): StoredPiece<Partial<FlowWriteVariable>> {
    const { type, value, key, databaseElement } = this;
    // Fields left undefined are omitted, while null, 0, false and '' are kept as values.
    return { class: 'WriteVariable', object: withSetFields({ type, value, key, databaseElement }) };
  }
}
