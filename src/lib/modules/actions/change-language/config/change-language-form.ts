/*
 * Describes the designer's form for a ChangeLanguage action, with one entry for its language.
 */
import type { ChangeLanguage } from '#lib/actions/change-language/change-language.action';
import { code, formOf } from '#lib/config-forms/designer/form/form-definition';

export const changeLanguageForm = formOf<ChangeLanguage>({
  heading: 'Change Language',
  below: [code('language', 'language')],
});
