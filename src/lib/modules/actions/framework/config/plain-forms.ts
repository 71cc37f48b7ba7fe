import { formOf } from '#lib/config-forms/designer/form/form-definition';

// These actions have nothing to set but what all have.
export const closeDrawerForm = formOf({ heading: 'Close Drawer' });
export const closeModalForm = formOf({ heading: 'Close Modal' });
export const deleteCryptedDataForm = formOf({ heading: 'DeleteCryptedData' });
export const exitAppForm = formOf({ heading: 'Exit app' });
