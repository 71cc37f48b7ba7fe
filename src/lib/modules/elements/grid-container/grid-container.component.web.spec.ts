/*
 * Checks which elements the web's table puts into which cells, and in what order.
 */
import { useTestPage } from '#lib/elements/framework/testing/test-page';

const page = useTestPage();

const label = (id: string, values: object) => ({
  class: 'Label',
  object: { id, text: id, ...values },
});

it('shows each element in its cell, and in every cell when it lacks a row or a column', () => {
  page.show('GridContainer', {
    id: 'grid',
    columns: '*,4*,*',
    rows: '*,*',
    elements: [
      label('c', { row: '0', col: '2', order: 2 }),
      label('a', { row: '0', col: '2', order: 1 }),
      label('all', { col: '1', order: 3 }),
      label('nowhere', { row: '5', col: '5' }),
    ],
  });
  const cells = page.findAll('td').map((cell) => page.getLabels(cell).join());
  // The cells come row by row. The element "all" names no row and so stands in all six, a precedes
  // c by its order, and row 5 matches no cell.
  expect(cells).toEqual(['all', 'all', 'a,c,all', 'all', 'all', 'all']);
  expect(page.findAll('tr')).toHaveLength(2);
});
