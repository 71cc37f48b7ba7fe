/*
 * Checks how the phone's grid gathers elements into cells, what it refuses, and how lists of sizes
 * become grid tracks. The first two tests go through a page that is really shown, while the last
 * calls the conversion directly.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { toGridTracks } from '#lib/elements/framework/layout-sizes';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

const page = useTestPage();

const label = (id: string, values: object = {}) => ({
  class: 'Label',
  object: { id, text: id, ...values },
});

const getCells = () =>
  page
    .findAll('.app-grid > div')
    .map((cell) => [page.getLabels(cell).join(), cell.style.gridColumn]);

it('puts the elements of a place into one cell, which spans what the first one says', () => {
  page.show('GridContainer', {
    elements: [
      label('a', { row: '0', col: '1', colSpan: '2' }),
      label('b', { row: '0', col: '1' }),
      label('c', { row: '1', col: '1' }),
      label('d', { row: '1', col: '1', colSpan: '2' }),
      label('e'),
    ],
  });
  expect(getCells()).toEqual([
    ['a,b', '2 / span 2'],
    ['c,d', '2 / span 1'],
    ['e', 'auto / span 1'],
  ]);
});

it.each(['colSpan', 'rowSpan'])('refuses elements of one cell that differ in their %s', (span) => {
  // The element host catches what its content throws and passes it to the ErrorHandler, so the
  // message has to be looked for there.
  const handleError = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
  const place = { row: '0', col: '0' };
  page.show('GridContainer', {
    elements: [label('a', { ...place, [span]: '2' }), label('b', { ...place, [span]: '3' })],
  });
  const message = `All elements on same cell must have same ${span} value`;
  expect(handleError.mock.calls.map(([error]) => error.message)).toEqual([message]);
});

it.each([
  { sizes: '*,4*,*', tracks: 'minmax(0, 1fr) minmax(0, 4fr) minmax(0, 1fr)' },
  { sizes: '50, auto, 20%', tracks: '50px auto 20%' },
  { sizes: '*,50', hasFreeSpace: false, tracks: 'auto 50px' },
])('makes the tracks $tracks of $sizes', ({ sizes, hasFreeSpace, tracks }) => {
  expect(toGridTracks(sizes, hasFreeSpace)).toBe(tracks);
});
