import { ElementRef, Injectable, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import {
  EMPTY,
  Subject,
  Subscription,
  defer,
  endWith,
  filter,
  finalize,
  merge,
  take,
  takeUntil,
  tap,
  timer,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { Run } from '#lib/actions/framework/action.service';
import { showToast } from '#lib/actions/display-toast/show-toast';
import type { Action } from '#lib/config-forms/definitions/action';
import type { FormData } from '#lib/config-forms/definitions/context';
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
import { storesDocuments } from './stores-documents';

/** What has to be known of a form whose answers may be lost. */
interface FollowedForm {
  /** Of the page around it. */
  route: string | undefined;
  form: FormGroup;
  /** The record that buttons submit. */
  getFormData(): FormData | undefined;
  /** Whether a record comes from this form. */
  isOwn(formData: FormData): boolean;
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
  /** Ends when the last run that wrote the form lets it be left. */
  private writing: Observable<unknown> = EMPTY;
  private readonly question = new LeaveQuestion();

  /** Follows what the user types, and whether it is saved. */
  follow({ route, form, getFormData, isOwn, actsOnChange, save }: FollowedForm): void {
    this.end();
    this.save = save;
    let isForDocuments = save && true;
    // A search acts on each change, and needs no button.
    const isForSearch = () =>
      actsOnChange && !save && !this.element.querySelector('app-submit-button-cmp');
    const isLost = () =>
      form.dirty && !isForSearch() && (isForDocuments ??= storesDocuments(route));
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
        if (event.type === 'SubmitForm' && isOwn(event.data.formData)) {
          const saved = JSON.stringify(event.data.formData.inProgressFormValue);
          if (saved === JSON.stringify(getFormValue(form))) {
            this.noteSaved();
          }
        }
      }),
    );
    this.listeners.add(
      this.actionService.runs.subscribe((run) => {
        const { OriginElement, formData } = run.context;
        if (OriginElement === 'SubmittButton' && formData === getFormData()) {
          this.waitForWrites(run, form);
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

  private noteSaved(): void {
    this.isUnsaved = false;
    this.isRefused = false;
    this.unsavedForms.withdraw(this);
    this.saved.next();
  }

  /** Until a run has written the form, its fields take no input, which would be lost. */
  private waitForWrites({ report, context, end }: Run, form: FormGroup): void {
    const actions = report.planned as Action[];
    const writeCount = actions.filter(isStorage).length;
    if (writeCount === 0) {
      return;
    }
    const fields = this.questionSwitch.findShown(form);
    fields.forEach((field) => (field.inert = true));
    const written = new Subject<never>();
    // A run that leads away itself does so after it has written. It can't wait for its own end.
    const leadsAway = actions.some(({ className }) => className === 'Link');
    this.writing = defer(() =>
      report.inProgressAction?.className === 'Link' ? EMPTY : leadsAway ? end : written,
    );
    this.unsavedForms.add(this);
    this.transferService.dynamicEvents
      .pipe(
        filter(({ type, data }) => type === 'SubmitForm' && data.formData === context.formData),
        take(writeCount),
        takeUntil(end.pipe(endWith(null))),
        finalize(() => {
          fields.forEach((field) => (field.inert = false));
          written.complete();
          if (!this.isUnsaved) {
            this.unsavedForms.withdraw(this);
          }
        }),
      )
      .subscribe();
  }
}

function isStorage({ className, type }: Action & { type?: unknown }): boolean {
  return className === 'SubmitForm' && type === 'storeDB';
}

function isSameDocument(one: StoredDocument, other: DocumentRecord = {}): boolean {
  return one.xxx_id === other.xxx_id && one.xxx_table === other.xxx_table;
}
