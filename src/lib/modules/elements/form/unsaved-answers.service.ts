import { ElementRef, Injectable, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import {
  EMPTY,
  Subject,
  Subscription,
  concat,
  defer,
  endWith,
  filter,
  finalize,
  merge,
  skip,
  take,
  takeUntil,
  takeWhile,
  tap,
  timer,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { Run } from '#lib/actions/framework/action.service';
import { showToast } from '#lib/actions/display-toast/show-toast';
import { FormSaves } from '#lib/actions/submit-form/form-saves';
import type { Action } from '#lib/config-forms/definitions/action';
import type { Context, FormData } from '#lib/config-forms/definitions/context';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { UnsavedForms } from '#lib/dynamic/navigation/unsaved-forms';
import type { UnsavedForm } from '#lib/dynamic/navigation/unsaved-forms';
import { UnsavedPageService } from '#lib/dynamic/navigation/unsaved-page.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { getFormValue } from '#lib/elements/framework/form-value';
import { QuestionSwitchService } from '#lib/elements/framework/question/question-switch.service';
import { Config } from '#lib/shared/config';
import { LeaveQuestion } from '#lib/shared/dialogs/leave-question';
import { OverlayHistoryService } from '#lib/shared/dialogs/overlay-history.service';
import { TIMERS } from '#lib/shared/timers';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { holdsAnswers } from './holds-answers';
import { storesDocument, storesDocuments } from './stores-documents';
import { TakenAnswers } from './taken-answers';

/** What has to be known of a form whose answers may be lost. */
interface FollowedForm {
  /** Of the page around it. */
  route: string | undefined;
  form: FormGroup;
  /** The record that buttons submit. */
  getFormData(): FormData | undefined;
  saves: FormSaves;
  /** Whether it runs actions after each change. */
  actsOnChange: boolean;
  /** Of a form that saves by itself: does so now, and ends when it has or can't. */
  save?(): Observable<unknown>;
}

/** Asks the user before the answers of a form are lost with its page, modal or drawer. */
@Injectable()
export class UnsavedAnswersService implements UnsavedForm, OnDestroy {
  readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private readonly unsavedForms = (inject(UnsavedPageService).forms ??= new UnsavedForms());
  private readonly actionService = inject(ActionService);
  private readonly questionSwitch = inject(QuestionSwitchService);
  private readonly transferService = inject(TransferService);
  private readonly translateService = inject(TranslateService);
  private readonly overlayHistory = inject(OverlayHistoryService);
  private readonly updateStore = inject(UpdateStoreService);

  /** Whether a form that saves by itself could not do so. */
  isRefused = false;

  private listeners = Subscription.EMPTY;
  private isUnsaved = false;
  private readonly saved = new Subject<void>();
  private save?: () => Observable<unknown>;
  private saves?: FormSaves;
  /** Ends when nothing of the form is being written. */
  private writing: Observable<unknown> = EMPTY;
  private takenAnswers?: TakenAnswers;
  /** Whether a value comes from the very run that submits the form. */
  private isOfSubmission = false;
  private readonly question = new LeaveQuestion();

  /** Follows what the user types, and whether it is saved. */
  follow({ route, form, getFormData, saves, actsOnChange, save }: FollowedForm): void {
    this.end();
    this.save = save;
    this.saves = saves;
    // What leads away as soon as it has written comes first.
    this.writing = defer(() =>
      saves.isWriting.value
        ? concat(saves.isWriting.pipe(takeWhile((isWriting) => isWriting)), timer(0))
        : EMPTY,
    );
    const takenAnswers = new TakenAnswers(form);
    this.takenAnswers = takenAnswers;
    let isForDocuments = save && true;
    // A search acts on each change, and needs no button.
    const isForSearch = () =>
      actsOnChange && !save && !this.element.querySelector('app-submit-button-cmp');
    const isLost = () =>
      form.dirty &&
      !this.isOfSubmission &&
      !isForSearch() &&
      (isForDocuments ??= storesDocuments(route));
    this.listeners = form.valueChanges.pipe(filter(isLost)).subscribe(() => {
      this.isUnsaved = true;
      this.unsavedForms.add(this);
      if (Config.IS_WEB) {
        // The way back of a browser can only be held on a step of its own.
        this.overlayHistory.addStep();
      }
    });
    this.listeners.add(
      this.transferService.dynamicEvents.subscribe((event) => {
        if (event.type === 'SubmitForm' && this.isOwn(event.data.formData)) {
          const saved = JSON.stringify(event.data.formData.inProgressFormValue);
          if (saved === JSON.stringify(getFormValue(form))) {
            this.noteSaved();
          }
        }
      }),
    );
    this.listeners.add(
      this.actionService.runs.subscribe((run) => {
        takenAnswers.take(run.context);
        if (this.isOwn(run.context.formData)) {
          this.waitForWrites(run, form);
        }
      }),
    );
    this.listeners.add(
      saves.isWriting.pipe(skip(1)).subscribe((isWriting) => {
        if (isWriting) {
          this.unsavedForms.add(this);
        } else if (!this.isUnsaved) {
          this.unsavedForms.withdraw(this);
        }
      }),
    );
    // Expressions of the project may save the form, too.
    this.listeners.add(
      this.updateStore.storedChanges.subscribe(({ document, isNew }) => {
        const { formType, baseDocument } = getFormData() ?? {};
        const isThis =
          formType === 'edit'
            ? isSameDocument(document, baseDocument)
            : isNew && storesDocuments(route, document.xxx_table);
        if (isThis && holdsAnswers(document, getFormValue(form))) {
          this.noteSaved();
        }
      }),
    );
  }

  ngOnDestroy(): void {
    this.end();
  }

  /** Follows the form no more. */
  private end(): void {
    this.listeners.unsubscribe();
    this.unsavedForms.withdraw(this);
    // Whatever led away.
    this.question.withdraw();
  }

  isTakenBy(run: Context): boolean {
    return this.isOwn(run.formData) && this.isOlderThan(run);
  }

  isOlderThan(run: Context): boolean {
    return this.takenAnswers?.areAllOf(run) === true;
  }

  /** Has the form take a value that a run forces into it. The run that submits the form takes care of it itself. */
  takeForced(run: Context = {}, fieldKey: string, take: () => void): void {
    this.isOfSubmission = isSubmission(run) && this.isOwn(run.formData);
    take();
    this.isOfSubmission = false;
    this.takenAnswers?.takeForced(run, fieldKey);
  }

  settle(): Observable<unknown> {
    if (!this.save) {
      return this.writing;
    }
    const isLate = timer(TIMERS.lastSave).pipe(
      tap(() => this.isRefused || this.unsavedForms.withdraw(this)),
    );
    return merge(this.writing, this.save().pipe(takeUntil(merge(this.saved, isLate))));
  }

  /** The form has done by itself what its project wants after a change. */
  noteRun(hasFailed: boolean): void {
    this.isRefused = hasFailed && this.isUnsaved;
    if (this.isRefused && this.listeners.closed) {
      // The form that could say so has left.
      showToast(this.translateService.instant('answers_lost'));
    }
  }

  ask(): Observable<boolean> {
    return this.question.ask();
  }

  private isOwn(formData?: FormData): boolean {
    return !!formData && FormSaves.find(formData) === this.saves;
  }

  private noteSaved(): void {
    this.isUnsaved = false;
    this.isRefused = false;
    this.unsavedForms.withdraw(this);
    this.saved.next();
  }

  /** Until a press has written the form, its fields take no input, which would be left out. */
  private waitForWrites({ report, context, end }: Run, form: FormGroup): void {
    const writeCount = (report.planned as Action[]).filter(storesDocument).length;
    if (writeCount === 0 || !isSubmission(context)) {
      return;
    }
    const fields = this.questionSwitch.findShown(form);
    fields.forEach((field) => (field.inert = true));
    this.transferService.dynamicEvents
      .pipe(
        filter(({ type, data }) => type === 'SubmitForm' && data.formData === context.formData),
        take(writeCount),
        takeUntil(end.pipe(endWith(null))),
        finalize(() => fields.forEach((field) => (field.inert = false))),
      )
      .subscribe();
  }
}

function isSubmission({ OriginElement }: Context): boolean {
  return OriginElement === 'SubmittButton';
}

function isSameDocument(one: StoredDocument, other: DocumentRecord = {}): boolean {
  return one.xxx_id === other.xxx_id && one.xxx_table === other.xxx_table;
}
