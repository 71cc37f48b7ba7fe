/*
 * Turns the marked properties of a question into Angular validators. `getValidations` collects the
 * marks of the class and its ancestors, reads the property that each mark names, and drops those
 * for which `getValidator` finds nothing to check.
 */
import { Validators } from '@angular/forms';
import type { ValidatorFn } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { validationMarks } from '#lib/config-forms/definitions/validation-value';
import type { ValidationMark } from '#lib/config-forms/definitions/validation-value';
import { DefinitionExtendsManager } from '#lib/shared/decorators/definition-extends-manager';
import { forbiddenValueValidator } from './forbidden-value-validator';

/**
 * Angular anchors a pattern given as a string, so the whole value has to fit: "1e3" fails as a
 * number because of its "e".
 */
const FORMATS = {
  number: '[0-9.,-]*',
  // As people write them: "+49 (0)30 123-45" or "03 20/00.00".
  phone: '[0-9.,+()/\\s-]*',
};

/** Makes the checks of a question from its marked properties. */
export class ValidationValueManager {
  static readonly validations = validationMarks;
  private static readonly marksWithAncestors = new Map<string, ValidationMark[]>();

  /** The order is that of the messages: the question's own checks come before those of its ancestors. */
  static getValidations(question: QuestionDefinitionAbstract): ValidatorFn[] {
    return this.getMarks(question.className)
      .map((mark) =>
        this.getValidator(mark, question[mark.field as keyof typeof question], question),
      )
      .filter((validator) => validator !== null);
  }

  private static getMarks(className: string): ValidationMark[] {
    // Marks are gathered once for each class name. One that is registered after the first call for
    // its class is not seen.
    let marks = this.marksWithAncestors.get(className);
    if (!marks) {
      const classNames = [className, ...DefinitionExtendsManager.getParents(className)];
      marks = classNames.flatMap((name) => this.validations.get(name) ?? []);
      this.marksWithAncestors.set(className, marks);
    }
    return marks;
  }

  /** Null when the value asks for no check. The designer stores numbers as texts. */
  static getValidator(
    { validator }: ValidationMark,
    value: unknown,
    question?: QuestionDefinitionAbstract,
  ): ValidatorFn | null {
    // `Number` turns "3" into 3, while 0, -1 and texts such as "abc" (NaN) are not above 0 and
    // give no check.
    switch (validator) {
      case 'required':
        return value === true ? requireAnswer(question) : null;
      case 'minLength':
        return Number(value) > 0 ? Validators.minLength(Number(value)) : null;
      case 'maxLength':
        return Number(value) > 0 ? Validators.maxLength(Number(value)) : null;
      case 'valueType':
        return value === 'number' || value === 'phone' ? Validators.pattern(FORMATS[value]) : null;
      case 'forbiddenValue':
        // Compared one by one, since 0 and false are values that can be forbidden.
        return value === null || value === undefined || value === ''
          ? null
          : forbiddenValueValidator(value);
      default:
        throw new Error(
          `@ValidationValue decorator argument ${validator as string} is not authorized`,
        );
    }
  }
}

/**
 * The question may refuse a value that Angular would accept. Without a question the comparison
 * with false fails, and Angular's own check decides alone.
 */
function requireAnswer(question?: QuestionDefinitionAbstract): ValidatorFn {
  return (control) =>
    question?.isAnswer(control.value) === false ? { required: true } : Validators.required(control);
}
