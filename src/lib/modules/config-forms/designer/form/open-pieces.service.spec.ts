/*
 * Tries the store of open pieces, and the pieces it gives out, against small made-up
 * configurations. Each test opens a panel and writes to it or compares it, then looks at what
 * counts as changed or at what applying the changes to a stored piece yields. Where a lookup by id
 * matters, the configuration is set up in the test itself, at times only after the form was
 * opened.
 */
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPiece } from '#lib/documents/config-document';
import { findCurrent } from './open-piece';
import { OpenPiecesService } from './open-pieces.service';

beforeEach(registerTestKinds);

/**
 * Builds a new panel at each call, so changing one leaves the others alone. The given values
 * replace the text or the child list.
 */
const panel = (values: object = {}) =>
  storedPiece('Panel', 'a', { text: 'old', elements: [storedPiece('Panel', 'b')], ...values });

it('keeps what was typed until it is forgotten', () => {
  useConfiguration([storedPage('home', { elements: [panel()] })]);
  const pieces = new OpenPiecesService();
  const piece = pieces.open(panel());
  piece.write('text', 'new');
  // The store compares the kept piece with its own current state and not with the argument, so the
  // piece with changes comes back itself.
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
  // Only the colour was typed. The text and the emptied list are what was stored meanwhile, and
  // both have to survive.
  const meanwhile = panel({ text: 'from elsewhere', elements: [] });
  expect(piece.applyTo(meanwhile).object).toMatchObject({
    text: 'from elsewhere',
    colour: 'red',
    elements: [],
  });
});

it('leaves a piece where it stands by now, though the form showed it before', () => {
  const piece = new OpenPiecesService().open(panel());
  const [shown, moved] = ['shown', 'moved'].map((id) => StaticDecoder.createClass('Panel', { id }));
  piece.write('elements', [...piece.readList('elements'), shown, moved]);
  const elements = [panel(), storedPiece('Panel', 'moved')];
  // Set up only now: the form already lists "moved" inside "a", while the configuration has it
  // beside "a". Applying the form must not store it twice, but "shown" stands nowhere else and
  // stays.
  useConfiguration([storedPage('home', { elements })]);
  const ids = collectPieces(piece.applyTo(panel())).map(({ object }) => object.id);
  expect(ids).toEqual(['a', 'b', 'shown']);
});

it('finds a piece as a save would leave it, with what was stored since its form opened', () => {
  useConfiguration([storedPage('home', { elements: [panel()] })]);
  const stored = ConfigBrowserService.getConfigPieceById('a') as StoredPiece;
  const piece = new OpenPiecesService().open(stored);
  stored.object['text'] = 'from elsewhere';
  expect(findCurrent(piece)).toEqual(stored);
  // The child is edited through its own part, yet the typed text has to show when the child is
  // looked up by itself.
  const inner = piece.part(piece.readList('elements')[0]);
  inner.write('text', 'typed');
  expect(findCurrent(inner)?.object).toMatchObject({ id: 'b', text: 'typed' });
  expect(findCurrent(piece)?.object['text']).toBe('from elsewhere');
});

it.each([
  { name: 'the same text', text: 'old', value: 'old' },
  { name: 'an empty text in place of none', text: null, value: '' },
  { name: 'the same number, as it is typed', text: 5, value: '5' },
])('counts $name as no change', ({ text, value }) => {
  const piece = new OpenPiecesService().open(panel({ text }));
  piece.write('text', 'other');
  expect(piece.changeCount).toBe(1);
  piece.write('text', value);
  expect(piece.changeCount).toBe(0);
  // Typing the same thing leaves the stored value with its type: 5 is still a number after "5" was
  // typed.
  expect(piece.stored.object['text'] ?? null).toBe(text);
});
