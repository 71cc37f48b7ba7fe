/*
 * Checks how the edits of a form are merged into a piece that may have changed since the form
 * opened. Each case gives the piece as stored now, as opened and as edited, with the expected
 * result; the last test covers the flags that tell which values follow an origin. Sample pieces
 * are shared between cases, so the merge must leave its arguments unaltered.
 */
import type { InheritData, StoredPiece } from '#lib/documents/config-document';
import { takeOverChanges } from './take-over-changes';

const piece = (id: string, values: object = {}): StoredPiece => ({
  class: 'Panel',
  object: { id, ...values },
});
const box = (...elements: StoredPiece[]) => piece('box', { elements });
const [a, b, c] = ['a', 'b', 'c'].map((id) => piece(id, { text: id }));
/**
 * Has the id of a, so the merge takes it for an edit of that piece, not for a new one.
 */
const changedA = piece('a', { text: 'new' });

// In the dragging case the form knew a and b, while a and c are stored. The edited b is gone from
// the store and is dropped, changedA is merged into a, and c, unknown to the form, comes last.
it.each<{
  name: string;
  stored: StoredPiece;
  opened: StoredPiece;
  edited: StoredPiece;
  result: StoredPiece;
}>([
  {
    name: 'a form that changed nothing leaves all as it is',
    stored: piece('x', { text: 'now', elements: [a] }),
    opened: piece('x', { text: 'then' }),
    edited: piece('x', { text: 'then' }),
    result: piece('x', { text: 'now', elements: [a] }),
  },
  {
    name: 'only changed values are taken over, emptied ones too',
    stored: piece('x', { text: 'now', order: 3, style: 'red' }),
    opened: piece('x', { text: 'then', order: 1, style: 'red' }),
    edited: piece('x', { text: 'form', order: 1 }),
    result: piece('x', { text: 'form', order: 3 }),
  },
  {
    name: 'what was dropped into the piece stays, what was dragged out stays out',
    stored: box(a, c),
    opened: box(a, b),
    edited: box(b, changedA),
    result: box(changedA, c),
  },
  {
    name: 'the order, the new and the deleted pieces of the form count',
    stored: box(a, b),
    opened: box(a, b),
    edited: box(c, a),
    result: box(c, a),
  },
  {
    name: 'a piece that stands alone is changed, made and removed',
    stored: piece('x', { one: piece('a', { text: 'a', order: 2 }), two: b }),
    opened: piece('x', { one: a, two: b }),
    edited: piece('x', { one: changedA, three: c }),
    result: piece('x', { one: piece('a', { text: 'new', order: 2 }), three: c }),
  },
])('$name', ({ stored, opened, edited, result }) => {
  expect(takeOverChanges(stored, opened, edited)).toEqual(result);
});

it('makes a followed value that was changed the piece’s own', () => {
  const following = (text: string, inheritData: InheritData) => piece('x', { text, inheritData });
  // Both flags start as true, so the test shows that only the changed text loses its flag while
  // style keeps following.
  const then = { origin: 'o', fields: { text: true, style: true } };
  const edit = (edited: StoredPiece) =>
    takeOverChanges(following('origin', then), following('origin', then), edited).object
      .inheritData;
  expect(edit(following('own', then))).toEqual({
    origin: 'o',
    fields: { text: false, style: true },
  });
  // Here the edit also swaps the origin, o for p. The new record is then taken as it is, and text
  // stays true although its value changed.
  const another = { origin: 'p', fields: { text: true } };
  expect(edit(following('of p', another))).toEqual(another);
});
