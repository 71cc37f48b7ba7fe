/*
 * Keeps the list of one drop-down in step with its answer. The shared start, the answer's reloads
 * and the typed texts feed one stream, and each of them loads the items anew from the state held
 * at that moment: the choice, the parent's filters and the text filter. The getters derive the
 * selected option, the hint and the offers from the items and the answer. After each check the
 * native select is set to match, and what the user picks goes back to the answer through
 * changeValue.
 */
import { ChangeDetectionStrategy, Component, ElementRef, ViewChild, inject } from '@angular/core';
import type { AfterViewChecked, OnInit } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { EMPTY, Subject, Subscription, catchError, defer, merge, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { getErrorsId } from '#lib/elements/framework/question/errors-id';
import { FormAnswersService } from '#lib/elements/framework/question/form-answers.service';
import {
  LabelledQuestionComponent,
  getLabelId,
} from '#lib/elements/framework/question/labelled-question.component';
import { SettledQuestionAbstract } from '#lib/elements/framework/question/settled-question-abstract';
import { RowCountComponent } from '#lib/elements/list/row-count.component';
import { Config } from '#lib/shared/config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { platform } from '#platform';
import { ChoicesDialogComponent } from './choices-dialog.component';
import type { ChoicesDialogData } from './choices-dialog.component';
import { findItem } from './choice';
import { DropDownAnswer } from './drop-down-answer';
import { DropDownItemService, EMPTY_ITEM } from './drop-down-item.service';
import type { DropDownItem, ItemFilter } from './drop-down-item.service';
import type { DropdownQuestionDefinition } from './dropdown-question.definition';
import { TicksComponent } from './ticks.component';

/** The list before its items are known. */
const UNREAD = [EMPTY_ITEM];

/** Shows the list of a drop-down question. What is chosen belongs to its answer. */
@Component({
  selector: 'app-dropdown-cmp',
  imports: [LabelledQuestionComponent, RowCountComponent, TicksComponent, TranslatePipe],
  templateUrl: './drop-down.component.html',
  styleUrl: './drop-down.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DropDownComponent
  extends SettledQuestionAbstract<DropdownQuestionDefinition>
  implements OnInit, AfterViewChecked
{
  static readonly Answer = DropDownAnswer;

  /** The first one says that nothing is chosen. */
  items = UNREAD;
  /** Whether the typed text is too short to look for. */
  filterNeedMoreChars = false;

  /**
   * Assigned in ngOnInit. The getters below read it without a check, so none of them may run
   * earlier.
   */
  protected answer!: DropDownAnswer;
  protected readonly isPhone = Config.IS_MOBILE_NATIVE;
  protected readonly getErrorsId = getErrorsId;
  protected readonly getLabelId = getLabelId;
  private readonly translateService = inject(TranslateService);
  private readonly isIos = platform.device.description.os === 'iOS';

  private readonly itemService = inject(DropDownItemService);
  private readonly formAnswers = inject(FormAnswersService);
  private readonly overlayService = inject(OverlayService);
  @ViewChild('select') private readonly select?: ElementRef<HTMLSelectElement>;

  /**
   * Carries no text: loadItems reads textFilters when it runs, so that field must be set before
   * this emits.
   */
  private readonly newTexts = new Subject<void>();
  /**
   * Holds one filter or none. It outlives a load, so a reload caused by the parent is still
   * narrowed by the text.
   */
  private textFilters: ItemFilter[] = [];
  private loads = Subscription.EMPTY;

  ngOnInit(): void {
    this.answer = this.formAnswers.get(this.question, this.questionForm) as DropDownAnswer;
    const { start } = this.itemService;
    // An empty drop-down looks the same before and after.
    const isSeen = this.question.multiple || this.answer.choice.length > 0;
    // A newer trigger drops a load that is still running, so a late list for an earlier choice
    // can't replace the current one.
    this.loads = merge(isSeen ? awaitAnswer(start) : start, this.answer.reloads, this.newTexts)
      .pipe(switchMap(() => this.loadItems()))
      .subscribe((items) => {
        this.items = items;
        this.markForCheck();
      });
  }

  /** The browser chooses an option by itself when others come and go. */
  ngAfterViewChecked(): void {
    const select = this.select?.nativeElement;
    // The selected item is itself an element of the list, so comparing by identity finds it. The
    // floor of 0 turns a -1 into the first option.
    const index = Math.max(0, this.items.indexOf(this.selectedItem));
    if (select && select.selectedIndex !== index) {
      select.selectedIndex = index;
    }
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.loads.unsubscribe();
  }

  filterTextChange(text: string): void {
    const { minCharFilter, databaseOptions } = this.question;
    // With a minimum of 2, "o" is too short, while "SH" is looked for and an empty text lifts the
    // filter. Without a minimum the number is NaN, the comparison is false and no text is too
    // short.
    this.filterNeedMoreChars = text !== '' && text.length < Number(minCharFilter);
    this.markForCheck();
    if (!this.filterNeedMoreChars) {
      const key = databaseOptions?.filterField || databaseOptions?.labelField;
      // One filter serves both sources: the key and the pattern, such as %SH%, narrow the rows of
      // a table, and filterText narrows the fixed items, which have no column.
      const filter = { key, value: `%${text}%`, valueAsLike: true, filterText: text };
      this.textFilters = text ? [filter] : [];
      this.newTexts.next();
    }
  }

  /** The user has chosen from the list. */
  onchange(): void {
    // The position in the select is used as the index in the items, so the options must stand in
    // the same order as the items.
    this.changeValue(this.items[this.select?.nativeElement.selectedIndex ?? 0].value);
  }

  /** Offers several items in a dialog. */
  onSelectTapped(): void {
    const { question, offers: items, isIos } = this;
    const { closed } = this.overlayService.open<ChoicesDialogData, unknown[]>(
      ChoicesDialogComponent,
      {
        data: { question, items, choice: this.answer.choice, isIos },
        label: this.translator.translate(question.multipleTitleText),
      },
    );
    // Closing without a result leaves the answer alone. An empty array is truthy, so unticking
    // everything does take the choice back.
    closed.subscribe((choice) => choice && this.changeValue(choice));
  }

  /** Takes the choice back. */
  reset(): void {
    this.changeValue(null);
  }

  /**
   * The form is marked first, so whoever reacts to the new value already finds it dirty.
   */
  protected changeValue(value: unknown): void {
    this.questionForm.markAsDirty();
    this.answer.changeValue(value);
    this.markForCheck();
  }

  protected get selectStyle(): string | null {
    const { question } = this;
    const hasErrors = question.displayError(this.questionForm);
    return this.isPhone ? (hasErrors ? question.dropdownStyleError : question.dropdownStyle) : null;
  }

  protected getText(item: DropDownItem): string {
    // Compares by identity: the first item of a filtered fixed list is a copy with the value '',
    // so it shows its own text and not the hint.
    return item === EMPTY_ITEM ? this.hint : this.translator.translate(item.display);
  }

  /** What the list says while nothing is chosen. */
  private get hint(): string {
    const { parent } = this.answer;
    if (parent?.choice.length === 0 && this.items.length <= 1) {
      const question = this.translator.translate(parent.question.label);
      return this.translateService.instant('dropdown_parent_first', { question });
    }
    // UNREAD has one item, too. Without the identity check, a list that is still loading would
    // claim to be empty.
    return this.translator.translate(
      this.items.length > 1 || this.items === UNREAD ? EMPTY_ITEM.display : 'list_empty',
    );
  }

  protected get selectedItem(): DropDownItem {
    const { value } = this.answer;
    return (value === null ? undefined : findItem(this.items, value)) ?? this.items[0];
  }

  /** The items that can be ticked. */
  protected get offers(): DropDownItem[] {
    return this.items.filter(isOffer);
  }

  /** How many items a search has left. */
  protected get hits(): number | undefined {
    return this.items === UNREAD ? undefined : this.offers.length;
  }

  protected get selectedItems(): DropDownItem[] {
    // A value without an item in the list, as before the first load, is skipped.
    return this.answer.choice.flatMap((value) => findItem(this.items, value) ?? []);
  }

  private loadItems(): Observable<DropDownItem[]> {
    if (this.filterNeedMoreChars) {
      // The text that narrowed the last list is not there any more.
      this.textFilters = [];
    }
    const { question, pageData, textFilters } = this;
    const { choice, cascadeFilters } = this.answer;
    // Without filters from its parent the list goes back to UNREAD, and no rows are read.
    if (question.parent && !cascadeFilters) {
      return of(UNREAD);
    }
    const filters = [...textFilters, ...(cascadeFilters ?? [])];
    // fillItems throws at once if the question has neither options nor a table. Deferred, that
    // becomes an error of this load, which catchError below can handle; thrown directly, it would
    // end the outer stream and with it all later reloads.
    const items = defer(() => this.itemService.fillItems(question, choice, pageData, filters));
    return this.formAnswers.workplace.follow(items).pipe(
      catchError((error: unknown) => {
        console.error('error during loading items', error);
        return EMPTY;
      }),
    );
  }
}

/**
 * Only null and '' mean that nothing is chosen; 0 and false are values like others.
 */
function isOffer({ value }: DropDownItem): boolean {
  return value !== null && value !== '';
}
