/*
 * Decides whether a tap on the button may run its actions, and gives those actions the form's
 * data. The form is either the one the button already has or, with `useSpecificFormId`, one that
 * arrives through the transfer service and is kept in the same `form` and `formData` fields. A tap
 * first makes sure there is a usable form, then marks it as submitted and checks it; a refusal
 * leads the user to the first invalid question.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { throwError } from 'rxjs';
import { tellFailure } from '#lib/actions/framework/tell-failure';
import { Context } from '#lib/config-forms/definitions/context';
import type { FormUpdateEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { ButtonAbstract } from '#lib/elements/framework/button-abstract';
import { asksNothing } from '#lib/elements/framework/form-value';
import { openingFailures } from '#lib/elements/framework/opening-failures';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { ViewQueueService } from '#lib/elements/framework/host/view-queue.service';
import { IS_TOUCHED } from '#lib/elements/framework/question/is-touched';
import { canBeAnswered } from '#lib/elements/framework/question/question-control.service';
import { QuestionSwitchService } from '#lib/elements/framework/question/question-switch.service';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import { markFormGroupSubmitted } from '#lib/shared/utils/mark-form-group-submitted';
import type { SubmitButton } from './submit-button.definition';

const FIELDS = 'input, textarea, select, button, [tabindex]';
const LABEL = 'app-question-label-cmp';
const PICKERS = '[type=date], [type=time]';

/** Submits the form around it, or one that announces itself elsewhere on the page. */
@Component({
  selector: 'app-submit-button-cmp',
  imports: [ElementsDirective, PlaceDirective, OrderByPipe],
  templateUrl: '../framework/button-abstract.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SubmitButtonComponent extends ButtonAbstract<SubmitButton> {
  /**
   * Turns true with the first form taken from the transfer service and stays so; from then on a
   * tap also checks that the form is still there.
   */
  submissionFromExternalForm = false;

  private readonly transferService = inject(TransferService);
  private readonly questionSwitch = inject(QuestionSwitchService);
  private readonly viewQueue = inject(ViewQueueService);

  override ngOnInit(): void {
    super.ngOnInit();
    const { useSpecificFormId } = this.elementDefinition;
    if (useSpecificFormId) {
      const { dynamicEventsFormUpdate } = this.transferService;
      // "all" listens to every form update, any other value only to those of that form id.
      this.formUpdates = (
        useSpecificFormId === 'all'
          ? dynamicEventsFormUpdate
          : this.transferService.getFormUpdates(useSpecificFormId)
      ).subscribe(({ data }) => this.takeForm(data));
    }
  }

  protected override isTapValid(): boolean {
    // A form from elsewhere can leave the page while this button still holds it.
    const isGone = this.submissionFromExternalForm && !this.transferService.isFormThere(this.form);
    const failure =
      !this.form || isGone
        ? new Error('form is not defined, button is maybe not in form ?')
        : openingFailures.get(this.form);
    if (!this.form || failure) {
      // The error is sent through a stream because `tellFailure` is an operator; without the
      // subscription nothing would run.
      throwError(() => failure)
        .pipe(tellFailure())
        .subscribe();
      return false;
    }
    // A form shows its questions when it has its document, and there is nothing to submit before.
    if (!this.formData) {
      // Refuses silently, unlike the failures above.
      return false;
    }
    markFormGroupSubmitted(this.form);
    if (!isValid(this.form)) {
      this.showRefusal(this.form);
    }
    // With `executeActionsForInvalidForm` the actions run for an invalid form too, but the user
    // has been led to the invalid question all the same.
    return this.elementDefinition.executeActionsForInvalidForm || isValid(this.form);
  }

  protected override getContext(): Context {
    const { form, formData, pageData } = this;
    // Without form data of its own, the button falls back on the base document of the page's
    // entry.
    const baseDocument = formData?.baseDocument ?? pageData.entryData?.formData?.baseDocument;
    return new Context({
      ...this.getOrigin('SubmittButton'),
      formData: this.getFormData(!form || !isValid(form), baseDocument),
    });
  }

  /** On a long form the message may stand far from the button. */
  private showRefusal(form: FormGroup): void {
    const question = this.questionSwitch.findFirstInvalid(form);
    if (!question) {
      return;
    }
    // Has to come before the search for the field, which only finds what is in the document by
    // then.
    this.viewQueue.bringForward(question);
    // The question itself has no box that could be scrolled to.
    const field = question.querySelector<HTMLElement>(FIELDS);
    field?.scrollIntoView({ block: 'center' });
    const label = question.querySelector<HTMLElement>(LABEL);
    // For a date or time field on such a device the label takes the focus in place of the field.
    if (IS_TOUCHED && label && field?.matches(PICKERS)) {
      // A label takes no focus by itself; -1 lets a script focus it without adding it to the tab
      // order.
      label.tabIndex = -1;
      // The field has just been scrolled to the centre, and a plain focus could scroll again.
      label.focus({ preventScroll: true });
    } else {
      field?.focus({ preventScroll: true });
    }
  }

  /** A form that is shown again takes the place of the one before. */
  private takeForm({ form, formData }: FormUpdateEvent['data']): void {
    // With form "a" held, a new "a" replaces it, while "b" throws, since the button could not tell
    // which one to submit.
    if (this.submissionFromExternalForm && formData.formId !== this.formData?.formId) {
      throw new Error('More than one form is avaible for the submit button');
    }
    this.submissionFromExternalForm = true;
    this.form = form;
    this.formData = formData;
  }
}

/**
 * Angular gives a group whose controls are all disabled the status DISABLED, for which `valid` is
 * false. The second half lets a form that asks nothing pass, provided it can be answered.
 */
function isValid(form: FormGroup): boolean {
  return form.valid || (asksNothing(form) && canBeAnswered(form));
}
