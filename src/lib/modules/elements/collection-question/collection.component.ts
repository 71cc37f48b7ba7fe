import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, ElementRef, inject } from '@angular/core';
import { FormArray } from '@angular/forms';
import type { FormGroup } from '@angular/forms';
import { PageDesigner, PlaceDirective } from '#lib/elements/framework/page-designer';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { ElementComponent } from '#lib/elements/framework/host/element.component';
import { QuestionHostService } from '#lib/elements/framework/host/question-host';
import { ErrorDisplayComponent } from '#lib/elements/framework/question/error-display.component';
import { FormAnswersService } from '#lib/elements/framework/question/form-answers.service';
import { QuestionAbstract } from '#lib/elements/framework/question/question-abstract';
import { QuestionControlService } from '#lib/elements/framework/question/question-control.service';
import { Config } from '#lib/shared/config';
import { doubleTap } from '#lib/shared/utils/double-tap';
import { Collection } from './collection.definition';

/** Shows the rows of a collection, which are those of its control. */
@Component({
  selector: 'app-collection-cmp',
  imports: [ElementComponent, ErrorDisplayComponent, NgTemplateOutlet, PlaceDirective],
  templateUrl: './collection.component.html',
  styleUrl: './collection.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CollectionComponent extends QuestionAbstract<Collection, FormArray<FormGroup>> {
  protected readonly isPhone = Config.IS_MOBILE_NATIVE;
  protected readonly translator = inject(TextTranslatorService);
  protected readonly designer = inject(PageDesigner, { optional: true });
  protected readonly questions = inject(QuestionHostService);
  protected readonly doubleTap = doubleTap;
  private readonly questionControlService = inject(QuestionControlService);
  private readonly formAnswers = inject(FormAnswersService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** What the designer edits in place. A collection in another one has no rows. */
  protected get templateRow(): FormGroup | undefined {
    const { controls } = this.questionForm as Partial<FormArray<FormGroup>>;
    return this.designer?.isEditing() ? controls?.[0] : undefined;
  }

  /** Appends a row, also beyond the limit: the form then says so. */
  collectionAdd(): void {
    const { question, questionForm } = this;
    if (!(questionForm instanceof FormArray)) {
      throw new Error('collection questionForm has to be a FormArray ');
    }
    if (!(question instanceof Collection)) {
      throw new Error('question has to be a collection');
    }
    questionForm.markAsDirty();
    this.questionControlService.addCollectionElement(question, questionForm);
    const row = questionForm.at(-1);
    this.formAnswers.follow(question.elements, row);
    // The button stands above all rows, and the new one may be far below, or behind a bar that sticks there.
    setTimeout(() =>
      this.host.querySelector('.app-entry:last-of-type')?.scrollIntoView({ block: 'center' }),
    );
  }

  collectionRemove(index: number): void {
    this.questionForm.markAsDirty();
    this.questionForm.removeAt(index);
    setTimeout(() => this.focusNear(index));
  }

  /** The focus was on the button that is gone. */
  private focusNear(index: number): void {
    const rows = this.host.querySelectorAll('.app-entry');
    const row = rows[Math.min(index, rows.length - 1)];
    const button =
      row?.querySelector<HTMLElement>('.app-remove') ?? this.host.querySelector('button');
    button?.focus();
  }
}
