import { code, formOf, line, panel, style } from '#lib/config-forms/designer/form/form-definition';
import type { GridContainer } from '#lib/elements/grid-container/grid-container.definition';

export const gridContainerForm = formOf<GridContainer>({
  heading: 'Grid Container',
  left: [
    panel('Apparence', [
      line(code('columns', 'columns'), code('rows', 'rows')),
      line(code('width', 'width'), code('height', 'height')),
      style('style', 'Style'),
    ]),
  ],
});
