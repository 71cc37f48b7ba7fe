/*
 * Puts displayError of a text box question through five settings and four states of its control,
 * and compares the states that show errors with the expected list. A second test covers the two
 * cases that return early: a valid control and none at all.
 */
import { FormControl } from '@angular/forms';
import { createPiece } from '#lib/elements/framework/question/testing/create-piece';
import { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';

/**
 * Fails whatever the value is, so the controls of the table stay invalid and only their state
 * decides.
 */
const requireText = () => ({ required: true });

it.each([
  { displayErrorOn: 'touched', showsOn: ['touched', 'dirty', 'submitted'] },
  { displayErrorOn: 'dirty', showsOn: ['dirty', 'submitted'] },
  { displayErrorOn: 'submitted', showsOn: ['submitted'] },
  { displayErrorOn: 'never', showsOn: [] },
  { displayErrorOn: 'something else', showsOn: [] },
])('shows errors on $displayErrorOn from $showsOn on', ({ displayErrorOn, showsOn }) => {
  const question = createPiece(TextboxQuestion, { displayErrorOn });
  const showing = ['untouched', 'touched', 'dirty', 'submitted'].filter((state) => {
    // Angular's FormControl has no submitted of its own, so it is put onto the control by hand.
    const control = Object.assign(new FormControl('', requireText), {
      submitted: state === 'submitted',
    });
    if (state === 'touched') {
      control.markAsTouched();
    } else if (state === 'dirty') {
      control.markAsDirty();
    }
    return question.displayError(control);
  });
  expect(showing).toEqual(showsOn);
});

it('shows no errors of a valid or a missing control', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const question = createPiece(TextboxQuestion);
  const control = new FormControl('text');
  // Under "touched" or "dirty" a dirty control would show errors if it were invalid, so the false
  // comes from its validity.
  control.markAsDirty();
  expect(question.displayError(control)).toBe(false);
  expect(question.displayError(null)).toBe(false);
  expect(error).toHaveBeenCalledWith('controle not defiened, should not append');
});
