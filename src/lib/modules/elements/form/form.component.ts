import { ChangeDetectionStrategy, Component, ErrorHandler, NgZone, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { FormArray } from '@angular/forms';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { EMPTY, Subscription, catchError, defer, filter, skip, switchMap, tap, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { Action } from '#lib/config-forms/definitions/action';
import type { ReportedPiece } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { Context } from '#lib/config-forms/definitions/context';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { FormSaves } from '#lib/actions/submit-form/form-saves';
import { makeOneDocument } from '#lib/actions/submit-form/one-document';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { getFormValue, getRow, isList } from '#lib/elements/framework/form-value';
import { openingFailures } from '#lib/elements/framework/opening-failures';
import { PlaceDirective } from '#lib/elements/framework/page-designer';
import type { Place } from '#lib/elements/framework/place';
import { ElementsDirective } from '#lib/elements/framework/host/elements.directive';
import { QuestionHostService } from '#lib/elements/framework/host/question-host';
import { ViewQueueService } from '#lib/elements/framework/host/view-queue.service';
import { isCollection } from '#lib/elements/framework/question/collection-question';
import type { CollectionQuestion } from '#lib/elements/framework/question/collection-question';
import { FormAnswersService } from '#lib/elements/framework/question/form-answers.service';
import { followPresses } from '#lib/elements/framework/question/press-end';
import { QuestionControlService } from '#lib/elements/framework/question/question-control.service';
import { Config } from '#lib/shared/config';
import { findCaptures } from '#lib/storage/files/media-in-values';
import { saysTheSame } from '#lib/storage/store/known-document';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';
import { BaseDocManagerService } from './base-doc-manager.service';
import { ConcernedRuns } from './concerned-runs';
import type { Form } from './form.definition';
import { isUnanswered } from './is-unanswered';
import { RefusedAnswersComponent } from './refused-answers.component';
import { storesDocument, storesDocuments } from './stores-documents';
import { toAnswer } from './to-answer';
import { UnsavedAnswersService } from './unsaved-answers.service';
import { ValueChangeRuns } from './value-change-runs';

const FORM_TYPES: unknown[] = ['new', 'edit', 'duplicate'] satisfies FormData['formType'][];
/** Fields that take one line, but for the search of a drop-down. */
const LINE_FIELDS =
  'textarea, input:not([type=checkbox], [type=radio], [type=button], [type=file], app-dropdown-cmp *)';
/** Until a new form hears of values that actions force into it, in milliseconds. */
const FORCED_VALUES_DELAY = 5;

/** Collects what its questions ask for, from a document that it opens with. */
@Component({
  selector: 'app-form',
  imports: [ElementsDirective, PlaceDirective, RefusedAnswersComponent, OrderByPipe],
  providers: [BaseDocManagerService, ConcernedRuns, FormAnswersService, UnsavedAnswersService],
  templateUrl: './form.component.html',
  host: { '(keydown.enter)': 'submitOnEnter($event)' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FormComponent extends BlockAbstract<Form> implements OnInit {
  override form!: FormGroup;
  /** The record that the elements hold. There is none until the form has its document. */
  internalFormData?: FormData;

  protected readonly isWeb = Config.IS_WEB;
  protected readonly questions = inject(QuestionHostService);
  protected readonly viewQueue = inject(ViewQueueService);
  private readonly questionControlService = inject(QuestionControlService);
  private readonly formAnswers = inject(FormAnswersService);
  protected readonly unsavedAnswers = inject(UnsavedAnswersService);
  /** Modals and drawers show no other kind of page. */
  private readonly overlayPage = inject(PageBasicComponent, { optional: true });
  private readonly baseDocManager = inject(BaseDocManagerService);
  private readonly transferService = inject(TransferService);
  private readonly actionService = inject(ActionService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly concernedRuns = inject(ConcernedRuns);

  private readonly saves = new FormSaves();
  private formType: FormData['formType'] = 'new';
  private readonly valueChangeRuns = new ValueChangeRuns(
    () => this.execute(this.valueChangeActions),
    () => (this.savesByItself ? this.execute(this.valueChangeActions.filter(isSubmission)) : EMPTY),
  );
  private readonly forcedValues: Subscription;
  /** What actions forced into each control last, and what it held then: a phone's date is never empty. */
  private readonly forcedAnswers = new WeakMap<AbstractControl, [answer: unknown, held: unknown]>();
  private readonly displayStates: Subscription;
  private formSubscriptions = new Subscription();
  /** Outlives the form on its page until the last run has ended. */
  private savedDocuments = Subscription.EMPTY;

  constructor() {
    super();
    this.forcedValues = inject(NgZone).runOutsideAngular(() => {
      followPresses();
      return this.dynamicDataSubscribe();
    });
    this.displayStates = ConfigParametersService.state.pipe(skip(1)).subscribe(() => {
      if (this.elementDefinition) {
        this.start();
      }
    });
  }

  /** A form keeps to its own data. */
  override takePlace({ pageData }: Place): void {
    this.pageData = pageData as PageData;
  }

  ngOnInit(): void {
    this.start();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.forcedValues.unsubscribe();
    this.displayStates.unsubscribe();
    this.formSubscriptions.unsubscribe();
    // Runs store what the user typed: the last one does not wait any longer, and all come to their end.
    if (this.form.dirty) {
      this.valueChangeRuns.runNow();
    }
    this.valueChangeRuns.end.subscribe(() => this.savedDocuments.unsubscribe());
    this.transferService.forgetForm(this.form);
  }

  /**
   * In a field of one line, Enter presses the submit button of the form, as people know it from a sign-in. It
   * may also end a composed word. Hand scanners send it after each code, so it never stores a document.
   */
  protected submitOnEnter(event: Event): void {
    const { isComposing, repeat, defaultPrevented, target, currentTarget } = event as KeyboardEvent;
    const isMeant = !isComposing && !repeat && !defaultPrevented;
    if (isMeant && (target as Element).matches(LINE_FIELDS) && !storesDocuments(this.route)) {
      const button = (currentTarget as Element).querySelector('app-submit-button-cmp button');
      (button as HTMLButtonElement | null)?.click();
    }
  }

  /** Builds the document that the page data ask for, and shows the questions with its values. */
  integratePageDataToForm(): Observable<DocumentRecord> {
    this.checkEntryData();
    this.formType = this.pageData.entryData.formData?.formType ?? 'new';
    return this.baseDocManager.getBaseDocument(this.elementDefinition, this.pageData);
  }

  /** A page that was opened without any data gets a new document. */
  checkEntryData(): void {
    const { pageData, elementDefinition } = this;
    if (Object.keys(pageData.entryData ?? {}).length === 0) {
      const formId = String(elementDefinition.id);
      pageData.entryData = { formData: { formType: 'new', formId, usePageData: true } };
    }
    const { formData } = pageData.entryData;
    if (!formData) {
      throw new Error('pageData has to contain entryData.formData for form component');
    }
    if (!formData.formType) {
      throw new Error('pageData has to contain entryData.formData.formType for form component');
    }
    if (!FORM_TYPES.includes(formData.formType)) {
      throw new Error('pageData.entryData.formData.formType should be new|edit|duplicate');
    }
  }

  /** Gives each list of the form a list in the document, whatever the document has there. */
  fixArrayData(document: DocumentRecord): void {
    for (const [key, control] of Object.entries(this.form.controls)) {
      if (control instanceof FormArray && key in document && !Array.isArray(document[key])) {
        document[key] = [];
      }
    }
  }

  /** Takes over the values that actions force into the fields. */
  dynamicDataSubscribe(): Subscription {
    return timer(FORCED_VALUES_DELAY)
      .pipe(switchMap(() => this.transferService.dynamicEvents))
      .subscribe((event) => this.forceFieldValue(event));
  }

  getActionsContext(): Context {
    const formData: FormData = {
      formInvalid: false,
      inProgressFormValue: getFormValue(this.form),
      baseDocument: this.baseDocument ?? {},
      formType: this.formType,
      formId: String(this.elementDefinition.id),
    };
    this.keep(formData);
    return new Context({
      currentRoute: this.pageData.currentRoute,
      previousPageEntryData: this.pageData.entryData,
      OriginElement: 'Form',
      formData,
    });
  }

  private start(): void {
    this.formSubscriptions.unsubscribe();
    this.formSubscriptions = new Subscription();
    this.transferService.forgetForm(this.form);
    this.form = this.questionControlService.getBaseForm(this.elementDefinition.elements);
    this.internalFormData = undefined;
    this.followValueChanges();

    if (!this.elementDefinition.usePageData) {
      const { elements } = this.elementDefinition;
      this.formType = 'new';
      this.baseDocument = {};
      this.questionControlService.completeCollections(elements, this.form);
      this.formAnswers.start(elements, this.form);
      this.internalFormData = this.createFormData(this.baseDocument);
      return;
    }
    this.formSubscriptions.add(
      awaitAnswer(defer(() => this.integratePageDataToForm())).subscribe({
        next: (document) => this.applyBaseDocument(document),
        error: (error) => {
          openingFailures.set(this.form, error);
          this.errorHandler.handleError(error);
        },
      }),
    );
  }

  private applyBaseDocument(document: DocumentRecord): void {
    const { form, elementDefinition } = this;
    this.questionControlService.completeCollections(elementDefinition.elements, form, document);
    this.baseDocument = document;
    this.fixArrayData(document);
    form.patchValue(document);
    this.formAnswers.start(elementDefinition.elements, form);
    const formData = this.createFormData(document);
    this.internalFormData = formData;
    this.transferService.sendDynamicEvent({
      type: 'FormUpdate',
      data: { formId: formData.formId, formData, form },
    });
  }

  private createFormData(baseDocument: DocumentRecord): FormData {
    const formData: FormData = {
      formType: this.formType,
      baseDocument,
      // Its questions are off until they are shown.
      inProgressFormValue: { ...this.form.getRawValue(), ...getFormValue(this.form) },
      formId: String(this.elementDefinition.id),
      usePageData: this.elementDefinition.usePageData,
    };
    this.keep(formData);
    if (this.valueChangeActions.length > 0) {
      makeOneDocument(baseDocument);
    }
    return formData;
  }

  private keep(formData: FormData): void {
    this.saves.include(formData);
    this.formAnswers.workplace.keepFor(formData);
  }

  /** Of the page around the form. What is shown over a page is not told its own. */
  private get route(): string | undefined {
    return this.pageData.currentRoute ?? this.overlayPage?.pageDefinition.route;
  }

  private get valueChangeActions(): Action[] {
    const { executeActionsOnValueChange, actionList } = this.elementDefinition;
    return (executeActionsOnValueChange && actionList?.actions) || [];
  }

  private get savesByItself(): boolean {
    return this.valueChangeActions.some(isSubmission);
  }

  private followValueChanges(): void {
    this.unsavedAnswers.follow({
      route: this.route,
      form: this.form,
      getFormData: () => this.internalFormData,
      saves: this.saves,
      actsOnChange: this.valueChangeActions.length > 0,
      save: this.savesByItself ? () => this.saveNow() : undefined,
    });
    if (this.valueChangeActions.length === 0) {
      return;
    }
    this.savedDocuments.unsubscribe();
    this.savedDocuments = this.transferService.dynamicEvents.subscribe((event) =>
      this.continueWithSaved(event),
    );
    this.formSubscriptions.add(
      this.valueChangeRuns.follow(
        this.form.valueChanges,
        Number(this.elementDefinition.valueChangeDebouceTime),
      ),
    );
    const exchanges = this.actionService.runs.pipe(
      filter(({ context }) => !!context.formData && context.formData === this.internalFormData),
      filter(({ report }) => report.planned.some(isSynchronization)),
    );
    this.formSubscriptions.add(exchanges.subscribe(({ end }) => this.valueChangeRuns.waitFor(end)));
  }

  /** Does not wait for the next change. Ends with the last run. */
  private saveNow(): Observable<unknown> {
    if (this.unsavedAnswers.isRefused) {
      this.valueChangeRuns.noteChange();
    }
    this.valueChangeRuns.runNow();
    return this.valueChangeRuns.end;
  }

  private execute(actions: Action[]): Observable<ActionsReport> {
    const context = this.getActionsContext();
    // An action after the submission does not concern the answers.
    const noteEnd = (hasFailed: boolean) =>
      this.unsavedAnswers.noteRun(hasFailed && !context.submitedDocument);
    const isBlank = this.formType === 'new' && isUnanswered(this.form, this.pageData.entryData);
    const wanted = isBlank ? actions.filter((action) => !storesDocument(action)) : actions;
    return defer(() => this.actionService.executeActions(wanted, context)).pipe(
      tap((report) => {
        console.log('valueChange', report);
        noteEnd(report.error.length > 0);
      }),
      catchError((error: unknown) => {
        this.errorHandler.handleError(error);
        noteEnd(true);
        return EMPTY;
      }),
    );
  }

  /** After a run has stored the form, the next one edits what was stored. */
  private continueWithSaved(event: DynamicEvent): void {
    if (event.type !== 'SubmitForm' || event.data.formId !== this.elementDefinition.id) {
      return;
    }
    const { formData, document } = event.data;
    // A form that was left may still store its document when the same page shows the next one.
    const isOfAnother = (FormSaves.find(formData) ?? this.saves) !== this.saves;
    // A submission into the key-value store leaves no document to edit.
    if (isOfAnother || !document) {
      return;
    }
    this.formType = 'edit';
    this.baseDocument = document;
    if (this.formSubscriptions.closed) {
      // The page that took the place of the form has already read its lists.
      this.transferService.sendDynamicEvent({ type: 'ReloadList', data: {} });
    }
  }

  /** A list takes no other number of values than it has rows. */
  private replaceRows(collection: CollectionQuestion, value: unknown): void {
    const key = String(collection.key);
    const rows = this.form.controls[key] as FormArray;
    const isHidden = rows.disabled;
    const document = { [key]: value };
    this.fixArrayData(document);
    rows.clear();
    this.questionControlService.completeCollections([collection], this.form, document);
    rows.patchValue(document[key] as object[]);
    this.formAnswers.follow([collection], this.form);
    if (isHidden) {
      rows.disable();
    }
  }

  private forceFieldValue(event: DynamicEvent): void {
    if (event.type !== 'ForceFormFieldValue' || event.data.formId !== this.elementDefinition.id) {
      return;
    }
    const { fieldKey, value, run } = event.data;
    if (run && !this.concernedRuns.has(run)) {
      return;
    }
    const control = this.form.get(fieldKey);
    if (!control) {
      console.log('no form key', fieldKey, 'in form', this.elementDefinition.id);
      console.log('available keys', JSON.stringify(Object.keys(this.form.controls)));
      return;
    }
    const questions = this.questionControlService.getQuestionsFromElements(
      this.elementDefinition.elements,
    );
    const question = questions.find(({ key }) => key === fieldKey);
    const answer = question ? toAnswer(question, value) : value;
    const getHeld = (): unknown => (isList(control) ? control.controls.map(getRow) : control.value);
    const isHeld =
      saysTheSame(getHeld(), answer) ||
      saysTheSame([answer, getHeld()], this.forcedAnswers.get(control));
    // An action that computes a field after each change would never come to rest.
    if (findCaptures(answer).length === 0 && isHeld) {
      return;
    }
    // Not the question, which would show its errors before the user has been there.
    this.form.markAsDirty({ onlySelf: true });
    this.unsavedAnswers.takeForced(run, fieldKey, () => {
      if (question && isCollection(question)) {
        this.replaceRows(question, answer);
      } else {
        control.setValue(answer);
      }
    });
    this.forcedAnswers.set(control, [answer, getHeld()]);
  }
}

function isSubmission({ className }: Action): boolean {
  return className === 'SubmitForm';
}

function isSynchronization({ className }: ReportedPiece): boolean {
  return className === 'Synchronization';
}
