/*
 * Checks when a question that was answered under a commit id opens again under the same id. The
 * designer keeps his deletion of a box, and then the box of the others changes: a new text leaves
 * the question closed, the unseen id 'a' opens it.
 */
import { toKey } from './editing/change-referee';
import { registerTestKinds, storedPiece } from './tree/testing/test-configuration';
import { ValueChoices } from './value-choices';

// Elements inside the box are collected only if its kind is known.
beforeEach(registerTestKinds);

describe('Answers to what both changed', () => {
  const box = (elements: object[], text = 'seen') =>
    storedPiece('Panel', 'box', { elements, text });
  const ask = (theirs: unknown) => ({ place: ['box'], mine: undefined, theirs });

  it.each([
    { what: 'a value', theirs: box([], 'answered elsewhere'), open: 0 },
    { what: 'an element', theirs: box([storedPiece('Panel', 'a')]), open: 1 },
  ])('leave $open open when another answer puts $what into what is deleted', (given) => {
    const choices = new ValueChoices();
    choices.take(new Map([[toKey(['box']), 'mine']]), [ask(box([]))], '1');
    expect(choices.findOpen([ask(given.theirs)], '1')).toHaveLength(given.open);
  });
});
