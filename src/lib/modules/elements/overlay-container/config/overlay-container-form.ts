/*
 * Describes the designer form of an overlay container, a single panel on the left that edits its
 * style.
 */
import { formOf, panel, style } from '#lib/config-forms/designer/form/form-definition';
import type { OverlayContainer } from '#lib/elements/overlay-container/overlay-container.definition';

export const overlayContainerForm = formOf<OverlayContainer>({
  heading: 'Overlay Container',
  left: [panel('Apparence', [style('style', 'Style')])],
});
