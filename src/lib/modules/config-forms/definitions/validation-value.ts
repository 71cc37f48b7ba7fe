/** The kinds of checks that a property of a question may ask for. */
export type ValidatorName = 'required' | 'minLength' | 'maxLength' | 'valueType' | 'forbiddenValue';

/** A property whose value says how a question checks its input. */
export interface ValidationMark {
  field: string;
  validator: ValidatorName;
}

/** The marked properties that each question class declares itself, by class name. */
export const validationMarks = new Map<string, ValidationMark[]>();

/** Declares that the value of a property makes a check of the question's input. */
export function ValidationValue(
  validator: ValidatorName,
): (question: { readonly className: string }, field: string) => void {
  return ({ className }, field) => {
    const marks = validationMarks.get(className) ?? [];
    validationMarks.set(className, [...marks, { field, validator }]);
  };
}
