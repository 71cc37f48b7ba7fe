import { EnvironmentInjector, Injectable, inject } from '@angular/core';
import type { ComponentRef, Injector, Type } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { FormData } from '#lib/config-forms/definitions/context';
import { NOT_IN_FORM } from '#lib/elements/framework/place';
import type { PlacedQuestion, QuestionHosting, ShownQuestion } from '#lib/elements/framework/place';
import { isCollection } from '#lib/elements/framework/question/collection-question';
import type { QuestionAbstract } from '#lib/elements/framework/question/question-abstract';
import { QuestionSwitchService } from '#lib/elements/framework/question/question-switch.service';
import { Config } from '#lib/shared/config';
import { isDisplayed } from './is-displayed';
import { showComponent } from './show-component';

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type QuestionComponent = QuestionAbstract & { ngOnChanges?(): void };

/** Shows the questions of forms. */
@Injectable({ providedIn: 'root' })
export class QuestionHostService implements QuestionHosting {
  private readonly environmentInjector = inject(EnvironmentInjector);
  private readonly questionSwitch = inject(QuestionSwitchService);

  show(question: PlacedQuestion, parent: HTMLElement, injector: Injector): ShownQuestion {
    const { environmentInjector, questionSwitch } = this;
    return new QuestionHost(question, parent, injector, environmentInjector, questionSwitch);
  }

  switchOff(question: PlacedQuestion): void {
    if (question.questionForm?.enabled) {
      this.questionSwitch.hide(question);
    }
  }
}

/**
 * Shows a question by the component of its kind, once its form has the values. Its element has no
 * view: hundreds of them would take a tenth of the time in which a large form opens.
 */
class QuestionHost implements ShownQuestion {
  /** The control that is on while the question is displayed. */
  questionForm: AbstractControl | null = null;

  private content?: ComponentRef<QuestionComponent>;
  private hasNewInputs = true;

  constructor(
    private readonly question: PlacedQuestion,
    readonly element: HTMLElement,
    private readonly injector: Injector,
    private readonly environmentInjector: EnvironmentInjector,
    private readonly questionSwitch: QuestionSwitchService,
  ) {}

  update(): void {
    this.hasNewInputs = true;
  }

  followDisplay(): void {
    if (!this.questionForm) {
      return;
    }
    if (isDisplayed(this.question.display)) {
      this.questionSwitch.show(this);
    } else {
      this.questionSwitch.hide(this);
    }
  }

  check(): void {
    if (this.hasNewInputs) {
      this.takeInputs();
    }
    if (this.content && (this.content.instance.hasToBeChecked() || this.hasNewInputs)) {
      this.hasNewInputs = false;
      this.content.hostView.detectChanges();
    }
  }

  destroy(): void {
    this.questionSwitch.remove(this);
    this.content?.destroy();
  }

  private takeInputs(): void {
    const { questionForm, place } = this.question;
    if (!questionForm) {
      this.element.textContent = Config.IS_WEB ? NOT_IN_FORM : '';
      return;
    }
    // The designer makes a form again under its questions.
    if (questionForm !== this.questionForm) {
      this.questionForm = questionForm;
      this.followDisplay();
    }
    const { formData, baseDocument } = place;
    const hasDocument = formData && (baseDocument || !formData.usePageData);
    if (!hasDocument) {
      return;
    }
    if (this.content && this.content.instance.questionForm !== questionForm) {
      // It may have begun with something of the other control, such as its answer.
      this.content.destroy();
      this.content = undefined;
    }
    if (this.content || this.question.isDue()) {
      this.content ??= this.createContent();
      this.updateQuestionInputs(this.content.instance, questionForm, formData);
    } else {
      this.hasNewInputs = false;
    }
  }

  private createContent(): ComponentRef<QuestionComponent> {
    const { relatedComponent } = this.question.elementDefinition;
    const frame = document.createElement('app-question');
    this.element.replaceChildren(frame);
    return showComponent(
      relatedComponent as Type<QuestionComponent>,
      frame,
      this.injector,
      this.environmentInjector,
    );
  }

  private updateQuestionInputs(
    instance: QuestionComponent,
    questionForm: AbstractControl,
    formData: FormData,
  ): void {
    const { elementDefinition, place } = this.question;
    instance.question = elementDefinition as QuestionComponent['question'];
    instance.pageData = place.pageData;
    instance.questionForm = questionForm;
    instance.formData = formData;
    if (isCollection(elementDefinition)) {
      instance.baseDocument = place.baseDocument;
    }
    instance.ngOnChanges?.();
  }
}
