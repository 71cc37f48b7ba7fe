/*
 * Tests which errors a question's validators report for a value, and which single validators a
 * mark yields. `check` builds a control, which validates at once, and returns its errors. The
 * pieces come from `createPiece`, so their default values take part as well.
 */
import { FormControl } from '@angular/forms';
import { Collection } from '#lib/elements/collection-question/collection.definition';
import { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { createPiece } from './testing/create-piece';
import type { ValidatorName } from '#lib/config-forms/definitions/validation-value';
import { ValidationValueManager } from './validation-value-manager';

const check = (question: QuestionDefinitionAbstract, value: unknown) =>
  new FormControl(value, ValidationValueManager.getValidations(question)).errors;

// Required refuses the number -2 as no answer but takes the text "-2", and it is switched on by
// the boolean true, not by the text "true". Limits work as texts too, while a negative one asks
// for nothing. "12 " fails as a number because of its space.
it.each([
  { values: {}, value: '', errors: [] },
  { values: { required: true }, value: '', errors: ['required'] },
  { values: { required: true }, value: -2, errors: ['required'] },
  { values: { required: true }, value: '-2', errors: [] },
  { values: { required: 'true' }, value: '', errors: [] },
  { values: { minLength: 3 }, value: '', errors: [] },
  { values: { minLength: 3 }, value: 'ab', errors: ['minlength'] },
  { values: { minLength: '3' }, value: 'ab', errors: ['minlength'] },
  { values: { minLength: -1 }, value: 'ab', errors: [] },
  { values: { maxLength: 2 }, value: 'abc', errors: ['maxlength'] },
  { values: { type: 'number' }, value: '12,5', errors: [] },
  { values: { type: 'number' }, value: '-3', errors: [] },
  { values: { type: 'number' }, value: '1e3', errors: ['pattern'] },
  { values: { type: 'number' }, value: '12 ', errors: ['pattern'] },
  { values: { type: 'phone' }, value: '+49 (0)30 12 34-5', errors: [] },
  { values: { type: 'phone' }, value: 'ask Ann', errors: ['pattern'] },
  { values: { type: 'number', minLength: 3 }, value: 'ab', errors: ['pattern', 'minlength'] },
])('a text with $values holding "$value" has the errors $errors', ({ values, value, errors }) => {
  const found = check(createPiece(TextboxQuestion, values), value);
  // Arrays are compared in order, so this also settles which message comes first.
  expect(Object.keys(found ?? {})).toEqual(errors);
});

// Angular's minimum length counts the entries of an array as it does characters: one row of 2
// fails, two rows pass.
it('counts the rows of a collection', () => {
  const collection = createPiece(Collection, { minNumberOfElements: 2 });
  expect(check(collection, [{}])).toEqual({ minlength: { requiredLength: 2, actualLength: 1 } });
  expect(check(collection, [{}, {}])).toBeNull();
});

// The comparison is strict about types: the number 0 is not the forbidden text "0". An empty
// forbidden value forbids nothing, not even an empty answer.
it.each([
  { forbidden: '0', value: '0', errors: { forbiddenValue: { value: '0' } } },
  { forbidden: '0', value: 0, errors: null },
  { forbidden: '', value: '', errors: null },
])('forbids "$forbidden" as a value, which $value is or not', ({ forbidden, value, errors }) => {
  const mark = { field: 'forbiddenValue', validator: 'forbiddenValue' } as const;
  const validator = ValidationValueManager.getValidator(mark, forbidden);
  expect(new FormControl(value, validator).errors).toEqual(errors);
});

it('refuses an unknown check', () => {
  // The cast gets a name past the compiler that a configuration class could not use.
  const mark = { field: 'size', validator: 'colour' as ValidatorName };
  expect(() => ValidationValueManager.getValidator(mark, 1)).toThrow(
    '@ValidationValue decorator argument colour is not authorized',
  );
});
