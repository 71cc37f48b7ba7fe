/*
 * Lays out the designer's form for a sub-text: its two texts, then its style.
 */
import { formOf, style, translation } from '#lib/config-forms/designer/form/form-definition';
import type { SubText } from '#lib/elements/sub-text/sub-text.definition';

export const subTextForm = formOf<SubText>({
  below: [
    translation('text', 'Texte'),
    translation('evalText', 'Eval text'),
    style('style', 'style'),
  ],
});
