import { Injectable, inject } from '@angular/core';
import { FormArray, FormControl, FormGroup } from '@angular/forms';
import type { AbstractControl } from '@angular/forms';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import type { DocumentRecord } from '#lib/documents/document-types';
import { rememberStoredRow } from '#lib/elements/framework/form-value';
import { isCollection } from './collection-question';
import type { CollectionQuestion } from './collection-question';
import { checkWhenShown } from './question-switch.service';
import { ValidationValueManager } from './validation-value-manager';

const questionsOfForms = new WeakMap<FormGroup, QuestionDefinitionAbstract[]>();

/** Whether the components of all questions have come, without which nobody can answer them. */
export function canBeAnswered(form: FormGroup): boolean {
  return !questionsOfForms.get(form)?.some(({ relatedComponent }) => !relatedComponent);
}

/** Makes the controls of a form from its questions. */
@Injectable({ providedIn: 'root' })
export class QuestionControlService {
  private readonly configParametersService = inject(ConfigParametersService);

  /** The questions that belong to the form of these elements: grids and groups hold them too. */
  getQuestionsFromElements(elements: ElementDefinitionAbstract[]): QuestionDefinitionAbstract[] {
    return elements.flatMap((element) => {
      if (element instanceof QuestionDefinitionAbstract) {
        return element;
      }
      return holdsQuestions(element) ? this.getQuestionsFromElements(element.elements) : [];
    });
  }

  /** One control for each question, off until the question is on the screen. */
  getBaseForm(elements: ElementDefinitionAbstract[]): FormGroup {
    const controls: Record<string, AbstractControl> = {};
    const questions = this.getQuestionsFromElements(elements);
    for (const question of questions) {
      const validators = ValidationValueManager.getValidations(question);
      controls[ensureKey(question)] = isCollection(question)
        ? checkWhenShown(new FormArray<FormGroup>([]), validators)
        : new FormControl({ value: '', disabled: true }, validators);
    }
    const form = new FormGroup(controls);
    questionsOfForms.set(form, questions);
    return form;
  }

  /** Appends an empty row. */
  addCollectionElement(collection: CollectionQuestion, rows: FormArray): void {
    const controls: Record<string, AbstractControl> = {};
    for (const element of collection.elements) {
      if (element instanceof QuestionDefinitionAbstract) {
        controls[ensureKey(element)] = checkWhenShown(
          new FormControl(''),
          ValidationValueManager.getValidations(element),
        );
      }
    }
    rows.push(new FormGroup(controls));
  }

  /** Appends an empty row for each one that the document holds. The values follow with those of the form. */
  completeCollections(
    elements: ElementDefinitionAbstract[],
    form: FormGroup,
    baseDocument?: DocumentRecord | null,
  ): void {
    for (const collection of this.getQuestionsFromElements(elements).filter(isCollection)) {
      const key = ensureKey(collection);
      const rows = form.controls[key] as FormArray;
      const storedRows = baseDocument?.[key];
      // Two lists may share a control and take turns.
      if (Array.isArray(storedRows) && rows.length === 0) {
        for (const storedRow of storedRows) {
          this.addCollectionElement(collection, rows);
          rememberStoredRow(rows.at(-1), storedRow);
        }
      }
      // The designer edits the elements of a row in place.
      if (this.configParametersService.isConfig() && rows.length === 0) {
        this.addCollectionElement(collection, rows);
      }
    }
  }
}

/** Grids and groups lay out questions, and leave them to the form around them. */
function holdsQuestions(
  element: ElementDefinitionAbstract,
): element is ElementDefinitionAbstract & { elements: ElementDefinitionAbstract[] } {
  return element.className === 'GridContainer' || element.className === 'GroupContainer';
}

/** A question without a key goes by its id from now on. */
function ensureKey(question: QuestionDefinitionAbstract): string {
  question.key ||= question.id;
  return String(question.key);
}
