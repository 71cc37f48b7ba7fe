/** What a form reads of its page: whether it begins, changes or copies a document, and which one. */
export const FORM_NAMES: readonly string[] = ['formData.formType', 'formData.baseDocument'];

/** What an action knows that opens a page. */
const CONTEXT_NAMES: readonly string[] = [
  'selectedDocument',
  'submitedDocument',
  'formData',
  'previousPageEntryData',
  'barcodeData',
  'pictureData',
  'videoData',
  'mediaData',
  'loginData',
];

const FORM_TYPES: readonly string[] = ['new', 'edit', 'duplicate'];

/** The values that a flow can write into a variable. */
export function findFlowValues(type: string | undefined, variable = ''): readonly string[] {
  if (type === 'contextElement') {
    return CONTEXT_NAMES;
  }
  return type === 'constantValue' && /formType$/.test(variable) ? FORM_TYPES : [];
}
