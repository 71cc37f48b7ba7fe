/*
 * Runs the merge on three states of one piece: as stored now, as it was when the form opened, and
 * as the form leaves it. The first table covers values, lists and single child pieces that changed
 * on either side. The second fixes the stored state to the opened one and looks only at the
 * inherit flags that a changed value ends up with.
 */
import type { InheritData, StoredPiece } from '#lib/documents/config-document';
import { registerTestKinds } from '#lib/config-management/online/tree/testing/test-configuration';
import { takeOverChanges } from './take-over-changes';

beforeEach(registerTestKinds);

const piece = (id: string, values: object = {}): StoredPiece => ({
  class: 'Panel',
  object: { id, ...values },
});
/**
 * Called without pieces this would hold an empty list, so the cases for a list that is gone use
 * piece('box') instead.
 */
const box = (...elements: StoredPiece[]) => piece('box', { elements });
const [a, b, c] = ['a', 'b', 'c'].map((id) => piece(id, { text: id }));
/**
 * It shares its id with a, so the merge has to take it for the same piece with a new text.
 */
const changedA = piece('a', { text: 'new' });

// In the second case the form changed text, so 'form' wins over 'now'. It left order at 1, so the
// stored 3 stays, and it dropped style, which goes. In the third, b is missing from the stored
// list and stays out, c was unknown to the form and stays, and a takes its new text.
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
    name: 'what was dragged out stays out when it was the last, and its list is not stored any more',
    stored: piece('box'),
    opened: box(a),
    edited: box(changedA, b),
    result: box(b),
  },
  {
    name: 'what was dropped into the piece stays when the form deletes all that it knew',
    stored: box(a, c),
    opened: box(a),
    edited: piece('box'),
    result: box(c),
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
  // toEqual treats a key that is undefined like a missing one, so an emptied value passes either
  // way.
  expect(takeOverChanges(stored, opened, edited)).toEqual(result);
});

// A flag of false marks a value as the piece's own, true as following the origin. A changed text
// without a true flag in the form gets false, even where fields was empty.
it.each<{ name: string; opened: InheritData; edited: InheritData; fields: object }>([
  {
    name: 'is the piece’s own',
    opened: { origin: 'o', fields: { text: true, colour: true } },
    edited: { origin: 'o', fields: { text: false, colour: true } },
    fields: { text: false, colour: true },
  },
  {
    name: 'is so without a flag, too',
    opened: { origin: 'o', fields: {} },
    edited: { origin: 'o', fields: {} },
    fields: { text: false },
  },
  {
    name: 'goes on following when it came from there',
    opened: { origin: 'o', fields: { text: true } },
    edited: { origin: 'o', fields: { text: true } },
    fields: { text: true },
  },
  {
    name: 'follows when it was tied to the origin',
    opened: { origin: 'o', fields: { text: false } },
    edited: { origin: 'o', fields: { text: true } },
    fields: { text: true },
  },
  {
    name: 'follows another origin',
    opened: { origin: 'o', fields: { text: true } },
    edited: { origin: 'p', fields: { text: true } },
    fields: { text: true },
  },
])('a changed value of a piece with an origin $name', ({ opened, edited, fields }) => {
  // Text goes from 'then' to 'now' in each case; only the origin and the flags vary.
  const stored = piece('x', { text: 'then', inheritData: opened });
  const form = piece('x', { text: 'now', inheritData: edited });
  const result = takeOverChanges(stored, stored, form).object.inheritData;
  expect(result).toEqual({ origin: edited.origin, fields });
});
