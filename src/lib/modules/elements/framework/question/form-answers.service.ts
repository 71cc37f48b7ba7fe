import { Injectable, Injector, inject, runInInjectionContext } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { FormArray, FormGroup } from '@angular/forms';
import type { AbstractControl } from '@angular/forms';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { Workplace } from '#lib/config-management/model/state/workplace';
import { isCollection } from './collection-question';
import { QuestionControlService } from './question-control.service';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';

/** Looks after the answer in one control. It is made in an injection context. */
export interface Answer {
  readonly question?: QuestionDefinitionAbstract;
  /** Questions of the same key share a control, and may take turns. */
  serve(question: QuestionDefinitionAbstract): void;
  destroy(): void;
}

/** The component of a kind whose answers have to be looked after. */
interface AnsweringComponent {
  Answer?: new (questionForm: never, answers: FormAnswersService) => Answer;
}

/**
 * The answers of one form. What a kind of question does for its answer happens here and not in its
 * view, so that a form stores the same whether or not its questions were ever on the screen.
 */
@Injectable()
export class FormAnswersService implements OnDestroy {
  private readonly injector = inject(Injector);
  private readonly questionControlService = inject(QuestionControlService);
  /** Whoever signs in while the form is open finds nothing of it in his own database. */
  readonly workplace = Workplace.current.copy();
  private readonly answers = new Map<AbstractControl, Answer>();

  /** Takes over a form that has its values. */
  start(elements: ElementDefinitionAbstract[], form: FormGroup): void {
    this.clear();
    this.follow(elements, form);
  }

  /** Takes over a form, or a row of one of its collections. */
  follow(elements: ElementDefinitionAbstract[], group: FormGroup): void {
    for (const question of this.questionControlService.getQuestionsFromElements(elements)) {
      const control = group.controls[question.key ?? ''];
      if (isCollection(question) && control instanceof FormArray) {
        control.controls.forEach((row) => this.follow(question.elements, row as FormGroup));
      } else if (control) {
        this.get(question, control);
      }
    }
  }

  /** What looks after the answer in this control, if its kind asks for it. */
  get<Kind extends Answer>(
    question: QuestionDefinitionAbstract,
    questionForm: AbstractControl,
  ): Kind | undefined {
    let answer = this.answers.get(questionForm);
    // The component may still be on its way. It then asks for its answer itself.
    const kind = (question.relatedComponent as AnsweringComponent | undefined)?.Answer;
    if (kind && answer?.constructor !== kind) {
      answer?.destroy();
      answer = runInInjectionContext(this.injector, () => new kind(questionForm as never, this));
      this.answers.set(questionForm, answer);
    }
    if (kind && answer?.question !== question) {
      answer?.serve(question);
    }
    return answer as Kind | undefined;
  }

  find(questionForm: AbstractControl): Answer | undefined {
    return this.answers.get(questionForm);
  }

  ngOnDestroy(): void {
    this.clear();
  }

  private clear(): void {
    this.answers.forEach((answer) => answer.destroy());
    this.answers.clear();
  }
}
