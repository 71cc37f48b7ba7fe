/*
 * Describes the designer's form for a grid container: the two lists of sizes share a line, width
 * and height the next, and the style follows.
 */
import { code, formOf, line, panel, style } from '#lib/config-forms/designer/form/form-definition';
import type { GridContainer } from '#lib/elements/grid-container/grid-container.definition';

/**
 * Shared by both size fields, since columns and rows follow one notation.
 */
const SIZES = {
  help: 'Une taille par colonne ou ligne, comme « *,2*,50 ». Dans un navigateur, seul leur nombre compte',
};

export const gridContainerForm = formOf<GridContainer>({
  heading: 'Grid Container',
  left: [
    panel('Apparence', [
      line(code('columns', 'columns', SIZES), code('rows', 'rows', SIZES)),
      line(code('width', 'width'), code('height', 'height')),
      style('style', 'Style'),
    ]),
  ],
});
