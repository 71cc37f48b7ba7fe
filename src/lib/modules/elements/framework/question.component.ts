import {
  ChangeDetectionStrategy,
  Component,
  Input,
  ViewChild,
  ViewContainerRef,
  inject,
} from '@angular/core';
import type { OnChanges, OnDestroy, OnInit, SimpleChanges, Type } from '@angular/core';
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

/** Shows a question by the component of its kind, and its control is on while the condition holds. */
@Component({
  selector: 'app-question',
  template: `
    <ng-container #question />
    @if (isWeb && !questionForm) {
      Question not in form
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionComponent implements OnChanges, OnInit, OnDestroy {
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
  /** What the question's condition gave last. */
  @Input({ required: true }) displayObs!: Observable<unknown>;
  @Input() level!: number;
  @Input() pageData?: PageData;
  @Input() levelForm?: FormGroup;
  @Input() questionForm?: AbstractControl | null;
  @Input() formData?: FormData;
  @Input() baseDocument?: DocumentRecord;

  protected readonly isWeb = Config.IS_WEB;

  @ViewChild('question', { read: ViewContainerRef, static: true })
  private readonly container!: ViewContainerRef;
  private readonly questionSwitch = inject(QuestionSwitchService);
  private currentInstance?: ShownQuestion;
  private displays = Subscription.EMPTY;
  private display: unknown;

  ngOnChanges({ questionForm }: SimpleChanges<QuestionComponent>): void {
    // The designer makes a form anew under its questions.
    if (questionForm && !questionForm.firstChange) {
      this.applyDisplay(this.display);
    }
    // A form that waits for its document has no values to show yet.
    if (!this.formData || (this.formData.usePageData && !this.baseDocument)) {
      return;
    }
    if (!this.currentInstance && this.questionForm) {
      this.createInstance();
    }
    this.updateQuestionInputs();
  }

  ngOnInit(): void {
    this.displays = this.displayObs.subscribe((display) => {
      this.display = display;
      this.applyDisplay(display);
    });
  }

  ngOnDestroy(): void {
    this.displays.unsubscribe();
    this.questionSwitch.remove(this);
  }

  private createInstance(): void {
    const component = this.question.relatedComponent as Type<ShownQuestion>;
    this.currentInstance = this.container.createComponent(component).instance;
  }

  private updateQuestionInputs(): void {
    const { currentInstance: instance, questionForm, formData } = this;
    if (!instance || !questionForm || !formData) {
      return;
    }
    instance.question = this.question;
    instance.pageData = this.pageData as PageData;
    instance.questionForm = questionForm;
    instance.formData = formData;
    instance.level = this.level;
    if (isCollection(this.question)) {
      instance.baseDocument = this.baseDocument;
    }
    instance.ngOnChanges?.();
  }

  private applyDisplay(display: unknown): void {
    if (isDisplayed(display)) {
      this.questionSwitch.show(this);
    } else {
      this.questionSwitch.hide(this);
    }
  }
}
