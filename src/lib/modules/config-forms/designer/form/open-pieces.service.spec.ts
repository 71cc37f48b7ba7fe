import {
  registerTestKinds,
  storedPiece,
} from '#lib/config-management/tree/testing/test-configuration';
import { OpenPiecesService } from './open-pieces.service';

beforeEach(registerTestKinds);

const panel = (values: object = {}) =>
  storedPiece('Panel', 'a', { text: 'old', elements: [storedPiece('Panel', 'b')], ...values });

it('keeps what was typed until it is forgotten', () => {
  const pieces = new OpenPiecesService();
  const piece = pieces.open(panel());
  piece.write('text', 'new');
  expect(pieces.open(panel({ text: 'from elsewhere' }))).toBe(piece);
  expect(pieces.changed).toEqual([piece]);

  pieces.forget(piece);
  expect(pieces.open(panel()).read('text')).toBe('old');
  expect(pieces.changed).toEqual([]);
});

it('hands over only what was changed', () => {
  const piece = new OpenPiecesService().open(panel());
  expect(piece.applyTo(panel())).toEqual(panel());
  piece.write('colour', 'red');
  const meanwhile = panel({ text: 'from elsewhere', elements: [] });
  expect(piece.applyTo(meanwhile).object).toMatchObject({
    text: 'from elsewhere',
    colour: 'red',
    elements: [],
  });
});

it.each([
  { name: 'the same text', text: 'old', value: 'old' },
  { name: 'an empty text in place of none', text: null, value: '' },
])('counts $name as no change', ({ text, value }) => {
  const piece = new OpenPiecesService().open(panel({ text }));
  piece.write('text', 'other');
  expect(piece.changeCount).toBe(1);
  piece.write('text', value);
  expect(piece.changeCount).toBe(0);
  expect(piece.stored.object['text'] ?? null).toBe(text);
});
