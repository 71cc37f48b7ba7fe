import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import type { FormControl, FormGroup } from '@angular/forms';
import { finalize } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { tellFailure } from '#lib/actions/framework/tell-failure';
import { Context } from '#lib/config-forms/definitions/context';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { getFormValue } from '#lib/elements/framework/form-value';
import { ShownText } from '#lib/elements/framework/shown-text';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { getControlId } from '#lib/elements/framework/question/control-id';
import { ErrorDisplayComponent } from '#lib/elements/framework/question/error-display.component';
import { QuestionAbstract } from '#lib/elements/framework/question/question-abstract';
import { QuestionContainerComponent } from '#lib/elements/framework/question/question-container.component';
import { QuestionLabelComponent } from '#lib/elements/framework/question/question-label.component';
import { TextFieldDirective } from '#lib/elements/framework/question/text-field.directive';
import { Config } from '#lib/shared/config';
import type { BarcodeQuestionDefinition } from './barcode-question.definition';
import { replaceScannedText } from './replace-scanned-text';

/** A text field with a button that scans a code into it. */
@Component({
  selector: 'app-form-barcode-cmp',
  imports: [
    ErrorDisplayComponent,
    QuestionContainerComponent,
    QuestionLabelComponent,
    TextFieldDirective,
  ],
  templateUrl: './form-barcode.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FormBarcodeComponent
  extends QuestionAbstract<BarcodeQuestionDefinition, FormControl>
  implements OnInit
{
  protected readonly isWeb = Config.IS_WEB;
  protected readonly buttonDisplayedText = new ShownText(inject(TextTranslatorService));
  private readonly actionService = inject(ActionService);
  private readonly evalService = inject(EvalService);

  ngOnInit(): void {
    this.updateButtonText();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.buttonDisplayedText.stop();
  }

  override update(): void {
    this.updateButtonText();
  }

  updateButtonText(): void {
    const { button } = this.question;
    if (!button) {
      return;
    }
    const { evalText, text } = button;
    if (typeof evalText === 'string') {
      const { pageData } = this;
      this.buttonDisplayedText.follow(this.evalService.getValue(evalText, { pageData }));
    } else {
      this.buttonDisplayedText.show(text);
    }
  }

  /** Runs the actions of the button. Unless they fill the field, it takes what they have scanned. */
  tap(): void {
    const context = this.getContextScanBarcode();
    let isFilled = false;
    const changes = this.questionForm.valueChanges.subscribe(() => (isFilled = true));
    this.actionService
      .executeActions(this.question.button?.actionList.actions ?? [], context)
      .pipe(
        tellFailure(),
        finalize(() => {
          changes.unsubscribe();
          if (!isFilled) {
            this.takeCode(context);
          }
        }),
      )
      .subscribe();
  }

  getContextScanBarcode(): Context {
    return this.getBaseContext({
      formFieldKeyToUpdate: String(this.question.key),
      controlId: getControlId(this.questionForm),
    });
  }

  getBaseContext(extraFields: Partial<Context>): Context {
    this.formData.inProgressFormValue = getFormValue(this.questionForm.root as FormGroup);
    const context = new Context({
      currentRoute: this.pageData.currentRoute,
      previousPageEntryData: this.pageData.entryData,
      OriginElement: 'form-barcode',
      formData: this.formData,
    });
    return Object.assign(context, extraFields);
  }

  private takeCode({ barcodeData }: Context): void {
    if (barcodeData?.text) {
      this.questionForm.markAsDirty();
      this.questionForm.setValue(replaceScannedText(this.question, barcodeData.text));
    }
  }
}
