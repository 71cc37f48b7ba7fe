/*
 * Describes the fields with which the designer edits a collection container. The second entry of
 * each choice is the value that is stored, and the component compares sourceType with exactly
 * these strings, so a changed value here needs the same change there.
 */
import { choice, code, formOf, line, style } from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES } from '#lib/config-forms/designer/form/general-items';
import type { CollectionContainer } from '#lib/elements/collection-container/collection-container.definition';

export const collectionContainerForm = formOf<CollectionContainer>({
  heading: 'Collection Container',
  below: [
    line(
      choice('sourceType', 'Type de source', [
        ['Répétition', 'repeat'],
        ['Collection image', 'pictureCollection'],
      ]),
      code('repeatNumber', 'Nombre de répétition', {
        // This condition and the next one exclude each other: the number shows for "repeat" and
        // the expression for "pictureCollection", matching the one property that the component
        // reads in each case.
        shownWhen: ({ sourceType }) => sourceType === 'repeat',
      }),
      code('evalImageCollectionSource', 'source (éval)', {
        shownWhen: ({ sourceType }) => sourceType === 'pictureCollection',
      }),
    ),
    line(
      choice(
        'orientation',
        'Orientation',
        [
          ['horizontal', 'horizontal'],
          ['vertical', 'vertical'],
        ],
        ON_PHONES,
      ),
      style('elementStyle', 'Style de chaque élément'),
    ),
  ],
});
