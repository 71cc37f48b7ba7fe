/*
 * Describes the designer form of a picture element, with its looks on the left and its test
 * identifier and source on the right. The chosen source type decides which of the four source
 * fields is shown, as each field compares the type with its own name.
 */
import {
  choice,
  code,
  formOf,
  line,
  panel,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import { getAssetChoices } from '#lib/config-forms/designer/form/asset-choices';
import type { PictureDefinition } from '#lib/elements/picture/picture.definition';

/** How a picture fills its box. */
export const STRETCHES: readonly Choice[] = [
  ['none', 'none'],
  ['fill', 'fill'],
  ['aspectFit', 'aspectFit'],
  ['aspectFill', 'aspectFill'],
];

/**
 * With the type evalPath only the evalPath field is shown, and with no type none of the four is. A
 * new source therefore needs both a choice and a field with a matching condition. The asset
 * choices are passed as a function, so they are not read while this form is being defined.
 */
export const pictureForm = formOf<PictureDefinition>({
  heading: 'Picture',
  left: [
    panel('Apparence', [
      style('style', 'style'),
      line(code('width', 'width'), code('height', 'height')),
      line(
        choice('stretch', 'stretch', STRETCHES),
        choice('horizontalAlignment', 'horizontalAlignment', [
          ['center', 'center'],
          ['left', 'left'],
          ['right', 'right'],
        ]),
      ),
    ]),
  ],
  right: [
    panel('Tests automatiques', [code('atPicture', "Identifiant de l'image")]),
    panel('Champs spécifiques', [
      choice(
        'type',
        'Source',
        [
          ['path', 'path'],
          ['evalPath', 'evalPath'],
          ['asset', 'asset'],
          ['evalAsset', 'evalAsset'],
        ],
        { isOwn: true },
      ),
      code('path', 'path', { shownWhen: ({ type }) => type === 'path' }),
      code('evalPath', 'evalPath', { shownWhen: ({ type }) => type === 'evalPath' }),
      choice('asset', 'asset', getAssetChoices, { shownWhen: ({ type }) => type === 'asset' }),
      code('evalAsset', 'evalAsset', { shownWhen: ({ type }) => type === 'evalAsset' }),
    ]),
  ],
});
