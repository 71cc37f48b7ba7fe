import type { EnvironmentInjector, Injector, Type } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { Subscription } from 'rxjs';
import type { Observable } from 'rxjs';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isCollection } from '#lib/elements/question/collection-question';
import type { QuestionAbstract } from '#lib/elements/question/question-abstract';
import { QuestionSwitchService } from '#lib/elements/question/question-switch.service';
import { Config } from '#lib/shared/config';
import { isDisplayed } from './is-displayed';
import { showComponent } from './shown-component';
import type { ShownComponent } from './shown-component';

/** A question where it stands, as the element host knows it. */
interface PlacedQuestion {
  readonly elementDefinition: ElementDefinitionAbstract;
  /** What the question's condition gave last, and what it gives from now on. */
  readonly displayObs: Observable<unknown>;
  readonly level: number;
  readonly pageData?: PageData;
  readonly questionForm: AbstractControl | null;
  readonly formData?: FormData;
  readonly baseDocument?: DocumentRecord;
}

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type ShownQuestion = QuestionAbstract & { ngOnChanges?(): void };

/**
 * Shows a question by the component of its kind, once its form has the values. Its element has no
 * view: hundreds of them would take a tenth of the time in which a large form opens.
 */
export class QuestionComponent {
  /** The control that is on while the question is displayed. */
  questionForm: AbstractControl | null = null;

  private readonly host = document.createElement('app-question');
  private readonly questionSwitch: QuestionSwitchService;
  private content?: ShownComponent<ShownQuestion>;
  private hasNewInputs = true;
  private displays = Subscription.EMPTY;

  constructor(
    private readonly place: PlacedQuestion,
    parent: HTMLElement,
    private readonly injector: Injector,
    private readonly environmentInjector: EnvironmentInjector,
  ) {
    this.questionSwitch = environmentInjector.get(QuestionSwitchService);
    parent.append(this.host);
  }

  /** Something about its place has changed. */
  update(): void {
    this.hasNewInputs = true;
  }

  /** Lets the screen follow. */
  check(): void {
    if (this.hasNewInputs) {
      this.takeInputs();
    }
    if (this.content?.component.hasToBeChecked() || this.hasNewInputs) {
      this.hasNewInputs = false;
      this.content?.view.detectChanges();
    }
  }

  destroy(): void {
    this.displays.unsubscribe();
    this.questionSwitch.remove(this);
    this.content?.view.destroy();
  }

  private takeInputs(): void {
    const { questionForm, formData, baseDocument } = this.place;
    if (!questionForm) {
      this.host.textContent = Config.IS_WEB ? ' Question not in form ' : '';
      return;
    }
    this.followDisplay(questionForm);
    if (formData && (baseDocument || !formData.usePageData)) {
      this.content ??= this.createInstance();
      this.updateQuestionInputs(this.content.component, questionForm, formData);
    }
  }

  /** Begins anew with another control: the designer makes a form again under its questions. */
  private followDisplay(control: AbstractControl): void {
    if (control !== this.questionForm) {
      this.questionForm = control;
      this.displays.unsubscribe();
      this.displays = this.place.displayObs.subscribe((display) => this.applyDisplay(display));
    }
  }

  private applyDisplay(display: unknown): void {
    if (isDisplayed(display)) {
      this.questionSwitch.show(this);
    } else {
      this.questionSwitch.hide(this);
    }
  }

  private createInstance(): ShownComponent<ShownQuestion> {
    const { relatedComponent } = this.place.elementDefinition;
    this.host.textContent = '';
    return showComponent(
      relatedComponent as Type<ShownQuestion>,
      this.host,
      this.injector,
      this.environmentInjector,
    );
  }

  private updateQuestionInputs(
    instance: ShownQuestion,
    questionForm: AbstractControl,
    formData: FormData,
  ): void {
    const { elementDefinition, pageData, level, baseDocument } = this.place;
    instance.question = elementDefinition as ShownQuestion['question'];
    instance.pageData = pageData as PageData;
    instance.questionForm = questionForm;
    instance.formData = formData;
    instance.level = level;
    if (isCollection(elementDefinition)) {
      instance.baseDocument = baseDocument;
    }
    instance.ngOnChanges?.();
  }
}
