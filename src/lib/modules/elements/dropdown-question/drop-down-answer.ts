import { inject } from '@angular/core';
import type { AbstractControl, FormControl, FormGroup } from '@angular/forms';
import { Subject, Subscription, defer, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { DocumentFilter, DocumentRecord } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import type {
  DropDownUpdateEvent,
  DynamicEvent,
} from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { applyValueChange } from '#lib/elements/framework/question/apply-value-change';
import type {
  Answer,
  FormAnswersService,
} from '#lib/elements/framework/question/form-answers.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { readChoice } from './choice';
import { getValueColumn } from './drop-down-item.service';
import type { DropdownQuestionDefinition } from './dropdown-question.definition';

type DropDownUpdate = DropDownUpdateEvent['data'];

/**
 * The answer to a drop-down question. It tells the other drop-downs of its form what is chosen, and is
 * emptied when the choice that it depends on changes.
 */
export class DropDownAnswer implements Answer {
  /** What is chosen, as the items hold it: null, one value, or a list when several can be chosen. */
  value: unknown = null;
  /** What the parent's choice leaves of the table. Nothing is known until the parent has told it. */
  cascadeFilters?: DocumentFilter[];
  /** Asks for another list. */
  readonly reloads = new Subject<void>();

  private readonly transferService = inject(TransferService);
  private readonly accessStoreService = inject(AccessStoreService);
  private readonly evalService = inject(EvalService);

  question!: DropdownQuestionDefinition;
  /** What this drop-down told last, for those that were made later. */
  private latestUpdate?: DropDownUpdate;
  private reports = Subscription.EMPTY;
  private lookup = Subscription.EMPTY;
  private readonly events: Subscription;

  constructor(
    private readonly questionForm: FormControl<unknown>,
    private readonly answers: FormAnswersService,
  ) {
    this.events = this.transferService.dynamicEvents.subscribe((event) => this.follow(event));
    questionForm.registerOnChange((value: unknown) => this.writeValue(value));
  }

  serve(question: DropdownQuestionDefinition): void {
    this.question = question;
    this.cascadeFilters = undefined;
    this.writeValue(this.questionForm.value);
    const parentUpdate = this.parent?.latestUpdate;
    if (parentUpdate) {
      this.followParent({ ...parentUpdate, initialValueDefinition: true });
    }
  }

  destroy(): void {
    this.events.unsubscribe();
    this.reports.unsubscribe();
    this.lookup.unsubscribe();
  }

  /** The chosen values. */
  get choice(): unknown[] {
    return readChoice(this.question, this.value);
  }

  /** The form has another value: the document's own, or one that an action forced into it. */
  writeValue(stored: unknown): void {
    const choice = readChoice(this.question, stored);
    this.value = (this.question.multiple && choice.length > 0 ? choice : choice[0]) ?? null;
    this.informChageValue(true);
    this.reloads.next();
  }

  /** Stores another choice. */
  changeValue(value: unknown): void {
    this.value = value;
    this.reports.unsubscribe();
    this.reports = applyValueChange(this.question, value, this.evalService).subscribe((result) =>
      this.store(this.question.multiple ? JSON.stringify(result ?? null) : result),
    );
    this.informChageValue(false);
  }

  /** Tells the other drop-downs what is chosen, once its row has been read. */
  private informChageValue(isInitial: boolean): void {
    if (!this.question.transferValueDynamically) {
      return;
    }
    if (!isInitial) {
      // Without waiting for the row: the form may be saved at any time.
      this.children.forEach((child) => child.forgetParent());
    }
    this.lookup.unsubscribe();
    this.lookup = this.answers.workplace.follow(defer(() => this.getCurrentDocuments())).subscribe({
      next: (documents) => this.sendUpdateEvent(documents, isInitial),
      error: (error) => console.error('error during sending DropDownUpdate', error),
    });
  }

  private sendUpdateEvent(parentDocuments: DocumentRecord[], isInitial: boolean): void {
    this.latestUpdate = {
      initialValueDefinition: isInitial,
      id: this.id,
      parentValue: this.value,
      parentDocument: parentDocuments[0] ?? null,
      parentDocuments,
      questionForm: this.questionForm,
    };
    this.transferService.sendDynamicEvent({ type: 'DropDownUpdate', data: this.latestUpdate });
  }

  /** The rows of the chosen values, whatever filters the list of their table has. */
  private getCurrentDocuments(): Observable<DocumentRecord[]> {
    const source = this.question.databaseOptions;
    const { choice } = this;
    if (!source || source.valueFieldType === 'Custom' || choice.length === 0) {
      return of([]);
    }
    const filters = [{ key: getValueColumn(source), value: choice }];
    return this.accessStoreService.getDocumentsOrFail(
      source.database,
      filters,
      [],
      {},
      false,
      choice.length,
    );
  }

  private follow(event: DynamicEvent): void {
    const { parent, reloadFormId } = this.question;
    if (event.type === 'DropDownUpdate' && parent) {
      const { id, questionForm } = event.data;
      // Other forms and other rows of a collection have drop-downs with the same keys.
      if (id === this.getId(parent) && questionForm?.parent === this.questionForm.parent) {
        this.followParent(event.data);
      }
    } else if (event.type === 'SubmitForm' && event.data.formId === reloadFormId) {
      console.log('DynamicEventSubmitForm', event.data.formId);
      this.takeSubmittedDocument(event.data.document);
    }
  }

  /** The parent's choice has changed, and is not known yet. */
  private forgetParent(): void {
    this.cascadeFilters = undefined;
    this.reloads.next();
    this.empty();
  }

  private followParent(update: DropDownUpdate): void {
    if (!update.initialValueDefinition) {
      this.empty();
    }
    this.cascadeFilters = this.getCascadeSelectFilters(update);
    this.reloads.next();
  }

  /** A parent with several choices leaves what belongs to any of them. */
  private getCascadeSelectFilters({
    parentValue,
    parentDocuments,
  }: DropDownUpdate): DocumentFilter[] {
    const { parentRefField, cascadeUseRelation } = this.question;
    const isNothing =
      parentValue === '' || (Array.isArray(parentValue) && parentValue.length === 0);
    const value = isNothing ? null : (parentValue ?? null);
    if (value === null || !cascadeUseRelation) {
      return [{ key: parentRefField, value }];
    }
    if (parentDocuments.length > 0) {
      const alias = `${String(parentDocuments[0].xxx_table)}X${parentRefField}`;
      return [{ key: `${alias}.xxx_id`, value: parentDocuments.map(({ xxx_id }) => xxx_id) }];
    }
    return [{ key: `${parentRefField}.xxx_id`, value }];
  }

  /** Another form has stored a document, which may be one to choose. Otherwise the choice stays. */
  private takeSubmittedDocument(document: DocumentRecord | null): void {
    const { reloadFormIdSetDocId, databaseOptions, multiple } = this.question;
    const column = databaseOptions ? getValueColumn(databaseOptions) : 'xxx_id';
    const [value] = readChoice(this.question, reloadFormIdSetDocId ? document?.[column] : null);
    if (value !== undefined) {
      this.changeValue(multiple ? [...this.choice, value] : value);
    }
    this.reloads.next();
  }

  private empty(): void {
    if (this.choice.length > 0) {
      this.value = null;
      this.reports.unsubscribe();
      this.store(null);
      this.informChageValue(false);
    }
  }

  /** Marks the form as changed but not the question, which would show errors before the user was there. */
  private store(value: unknown): void {
    this.questionForm.parent?.markAsDirty();
    this.questionForm.setValue(value, { emitModelToViewChange: false });
  }

  /** The drop-down whose choice this one depends on, if it is there already. */
  get parent(): DropDownAnswer | undefined {
    const { parent } = this.question;
    const answer = parent ? this.answers.find(this.siblings[parent]) : undefined;
    const isParent = answer instanceof DropDownAnswer && answer.id === this.getId(parent);
    return isParent ? answer : undefined;
  }

  private get children(): DropDownAnswer[] {
    return Object.values(this.siblings)
      .map((control) => this.answers.find(control))
      .filter((answer) => answer instanceof DropDownAnswer)
      .filter(({ parent }) => parent === this);
  }

  /** The controls of the same form, or of the same row of a collection. */
  private get siblings(): Record<string, AbstractControl> {
    return (this.questionForm.parent as FormGroup | null)?.controls ?? {};
  }

  /** How other drop-downs call this one. */
  private get id(): string {
    return this.getId(this.question.key);
  }

  private getId(key: string | null): string {
    const collectionIndex = Number(this.question.collectionIndex);
    return collectionIndex ? `${collectionIndex}:${key}` : `${key}`;
  }
}
