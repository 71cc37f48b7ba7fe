/*
 * Creates the component that a question's definition names, hands it its inputs and checks it by
 * hand, since it hangs in no template. A change of inputs first makes the control follow the
 * question's condition, then creates the view if the form data are there, and leaves the drawing
 * to the next ngDoCheck. The condition only switches the control through the shared switch
 * service; it neither creates nor destroys the view.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EnvironmentInjector,
  Injector,
  Input,
  createComponent,
  inject,
} from '@angular/core';
import type { ComponentRef, DoCheck, OnChanges, OnDestroy, Type } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { Subscription } from 'rxjs';
import type { Observable } from 'rxjs';
import type { FormData, PageData } from '#lib/dynamic/services/context';
import { isCollection } from '#lib/elements/question/collection-question';
import type { QuestionAbstract } from '#lib/elements/question/question-abstract';
import type { QuestionDefinitionAbstract } from '#lib/elements/question/question-definition-abstract';
import { QuestionSwitchService } from '#lib/elements/question/question-switch.service';
import { Config } from '#lib/shared/config';
import type { DocumentRecord } from '#lib/storage/database/document-types';
import { isDisplayed } from './is-displayed';

/** The host calls the hook itself: it hands over its inputs as plain fields, without a record of changes. */
type ShownQuestion = QuestionAbstract & { ngOnChanges?(): void };

/** Shows a question by the component of its kind, once its form has the values. */
@Component({
  selector: 'app-question',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionComponent implements OnChanges, DoCheck, OnDestroy {
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
  /** What the question's condition gave last, and what it gives from now on. */
  @Input({ required: true }) displayObs!: Observable<unknown>;
  @Input() level!: number;
  @Input() pageData?: PageData;
  @Input() levelForm?: FormGroup;
  @Input() questionForm?: AbstractControl | null;
  @Input() formData?: FormData;
  @Input() baseDocument?: DocumentRecord;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly environmentInjector = inject(EnvironmentInjector);
  private readonly questionSwitch = inject(QuestionSwitchService);

  private content?: ComponentRef<ShownQuestion>;
  /**
   * Set when inputs were handed over and cleared by the next ngDoCheck, so that they are drawn
   * even if the instance doesn't ask to be checked.
   */
  private hasNewInputs = false;
  private switchedControl?: AbstractControl;
  private displays = Subscription.EMPTY;

  ngOnChanges(): void {
    const { questionForm, formData, baseDocument } = this;
    if (!questionForm) {
      this.host.textContent = Config.IS_WEB ? ' Question not in form ' : '';
      return;
    }
    // This comes before the test of the form data, so that the condition already governs the
    // control while the view still waits.
    this.followDisplay(questionForm);
    // A form that uses page data also waits for its base document; others need only the form data.
    // Until then nothing is created, and the next change of inputs tries again.
    if (formData && (baseDocument || !formData.usePageData)) {
      // Later changes reuse the same instance, which keeps whatever state the view has.
      this.content ??= this.createInstance();
      this.updateQuestionInputs(this.content.instance, questionForm, formData);
      this.hasNewInputs = true;
    }
  }

  ngDoCheck(): void {
    if (this.content?.instance.hasToBeChecked() || this.hasNewInputs) {
      this.hasNewInputs = false;
      this.content?.changeDetectorRef.detectChanges();
    }
  }

  ngOnDestroy(): void {
    // The subscription ends first, so that no late result of the condition can show or hide a
    // question that has been removed.
    this.displays.unsubscribe();
    this.questionSwitch.remove(this);
    this.content?.destroy();
  }

  /** Begins anew with another control: the designer makes a form again under its questions. */
  private followDisplay(control: AbstractControl): void {
    // Inputs change often, but only another control leads to a new subscription. The old one ends
    // first, or each result would be applied twice.
    if (control !== this.switchedControl) {
      this.switchedControl = control;
      this.displays.unsubscribe();
      this.displays = this.displayObs.subscribe((display) => this.applyDisplay(display));
    }
  }

  private applyDisplay(display: unknown): void {
    if (isDisplayed(display)) {
      this.questionSwitch.show(this);
    } else {
      this.questionSwitch.hide(this);
    }
  }

  private createInstance(): ComponentRef<ShownQuestion> {
    // The element injector lets the question inject what is provided around this host; the
    // environment injector alone would not find it.
    const content = createComponent(this.question.relatedComponent as Type<ShownQuestion>, {
      environmentInjector: this.environmentInjector,
      elementInjector: this.injector,
    });
    // The new element is in no document until it is put here, and it also takes the place of the
    // text shown while there was no control.
    this.host.replaceChildren(content.location.nativeElement);
    return content;
  }

  private updateQuestionInputs(
    instance: ShownQuestion,
    questionForm: AbstractControl,
    formData: FormData,
  ): void {
    instance.question = this.question;
    instance.pageData = this.pageData as PageData;
    instance.questionForm = questionForm;
    instance.formData = formData;
    instance.level = this.level;
    if (isCollection(this.question)) {
      instance.baseDocument = this.baseDocument;
    }
    // Angular calls this hook only for inputs that it sets itself. It comes last, so that the
    // instance finds all its fields up to date.
    instance.ngOnChanges?.();
  }
}
