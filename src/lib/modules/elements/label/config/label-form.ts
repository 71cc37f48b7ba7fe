/*
 * Lays out the form in which a label is edited: its appearance on the left, the identifier for
 * tests and the runs of text on the right. Each item is bound by name to a field of
 * `LabelDefinition`, the type that `formOf` is given. The two alignments share a line and carry
 * `ON_PHONES`.
 */
import {
  choice,
  code,
  formOf,
  line,
  panel,
  pieces,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES, TEXT_WRAP, YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import type { LabelDefinition } from '#lib/elements/label/label.definition';

/**
 * The values offered for the alignments repeat the unions in `LabelDefinition`, so a new value has
 * to be added in both places.
 */
export const labelForm = formOf<LabelDefinition>({
  heading: 'Label',
  left: [
    panel('Apparence', [
      translation('text', 'Texte'),
      translation('evalText', 'Eval text'),
      style('style', 'Style'),
      line(
        choice(
          'horizontalAlignment',
          'horizontalAlignment',
          [
            ['center', 'center'],
            ['left', 'left'],
            ['right', 'right'],
          ],
          ON_PHONES,
        ),
        choice(
          'verticalAlignment',
          'verticalAlignment',
          [
            ['middle', 'middle'],
            ['top', 'top'],
            ['bottom', 'bottom'],
          ],
          ON_PHONES,
        ),
      ),
      choice('textWrap', 'textWrap', YES_OR_NO, TEXT_WRAP),
    ]),
  ],
  right: [
    panel('Tests automatiques', [code('atLabel', 'Identifiant du label')]),
    panel('Sous-textes', [
      pieces('subTexts', { kinds: ['SubText'], addText: 'Ajouter un sous-texte' }),
    ]),
  ],
});
