/*
 * Checks what `markElement` writes on a host. The whole dataset is compared, so an additional data
 * attribute fails the test, too. A piece with both `origin` and `isOrigin` has to count as an
 * origin, and an empty `inheritData` as no inheritance.
 */
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { SimulatedPage } from './simulated-page';

it.each([
  { kind: 'Label', inheritData: null, name: 'LABEL a', inherits: '' },
  { kind: 'SubmitButton', inheritData: { origin: 'b' }, name: 'BUTTON a', inherits: 'target' },
  {
    kind: 'GridContainer',
    inheritData: { origin: 'b', isOrigin: true },
    name: 'GRID CONTAINER a',
    inherits: 'origin',
  },
  { kind: 'LabelAndTextQuestion', inheritData: {}, name: 'LABELANDTEXT a', inherits: '' },
])('names a $kind, and tells what it inherits', ({ kind, inheritData, name, inherits }) => {
  const host = document.createElement('app-element');
  const piece = { id: 'a', pieceName: kind, inheritData } as ConfigPiece;
  new SimulatedPage().markElement(host, piece);
  expect({ ...host.dataset }).toEqual({ name, inherits });
});
