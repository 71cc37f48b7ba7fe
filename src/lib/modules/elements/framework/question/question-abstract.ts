import { Directive } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { Observable } from 'rxjs';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import type { DocumentRecord } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { ElementAbstract } from '#lib/elements/framework/element-abstract';
import { applyValueChange } from './apply-value-change';

/** The base of every question component. The question host sets the fields before it starts. */
@Directive()
export abstract class QuestionAbstract<
  Definition extends QuestionDefinitionAbstract = QuestionDefinitionAbstract,
  Control extends AbstractControl = AbstractControl,
> extends ElementAbstract<Definition> {
  readonly elementType = 'question';

  pageData!: PageData;
  questionForm!: Control;
  formData!: FormData;
  /** Only for a collection. */
  baseDocument?: DocumentRecord;

  get question(): Definition {
    return this.elementDefinition;
  }

  set question(question: Definition) {
    this.elementDefinition = question;
  }

  /** Whether the screen may have to follow. A kind that knows all it depends on can say no. */
  hasToBeChecked(): boolean {
    return true;
  }

  /** Emits what to store for a new value. When the expression fails, the user's value stays. */
  applyValueChange(value: unknown): Observable<unknown> {
    return applyValueChange(this.question, value, this.injector.get(EvalService));
  }
}
