/*
 * Adds a link to the action list of a button the way a form would: it opens the stored button,
 * writes the longer list to a part, and saves the result.
 */
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { DesignerProgram } from '#lib/config-management/online/testing/designer-program';
import { HeadlessDesigner } from '#lib/config-management/online/testing/headless-designer.web';
import type { StoredPiece } from '#lib/documents/config-document';
import { OpenPiece } from '../open-piece';

/** A tab of the designer that also saves what is done in a form. */
export class FormDesigner extends HeadlessDesigner implements DesignerProgram {
  addAction(buttonId: string, text: string): boolean {
    const stored = this.find(buttonId) as StoredPiece;
    const form = new OpenPiece(stored);
    const list = form.part(form.read('actionList') as object);
    const id = ComponentUtils.generatePieceId('Link');
    const action = StaticDecoder.createClass<object>('Link', { id, text });
    list.write('actions', [...list.readList('actions'), action]);
    // The form's changes are applied to the stored button, then saved. True needs both a
    // successful save and the new action being found by its id afterwards.
    return this.save(form.applyTo(stored)) && !!this.find(id);
  }
}
