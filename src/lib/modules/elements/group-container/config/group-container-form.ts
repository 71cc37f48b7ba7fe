/*
 * Describes the designer's form for a group container: a single choice of how it scrolls, offering
 * the two values that the definition's `scroll` type allows, with 'none' first.
 */
import { choice, formOf, panel } from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES } from '#lib/config-forms/designer/form/general-items';
import type { GroupContainer } from '#lib/elements/group-container/group-container.definition';

export const groupContainerForm = formOf<GroupContainer>({
  heading: 'Group Container',
  left: [
    panel('Apparence', [
      choice(
        'scroll',
        'Scroll',
        [
          ['Aucun', 'none'],
          ['Vertical', 'vertical'],
        ],
        ON_PHONES,
      ),
    ]),
  ],
});
