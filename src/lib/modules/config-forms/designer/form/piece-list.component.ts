/*
 * Shows the child pieces of a property as rows and lets the user add, remove, open and reorder
 * them. Every change writes a new list to the edited part, and the rows are drawn from a getter
 * that keeps its own order. That order may differ from the stored one for a while: leaving a field
 * sorts the stored list, but the rows follow only after the next click or key release.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  Input,
  afterNextRender,
  inject,
} from '@angular/core';
import type { OnChanges, TemplateRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge, take } from 'rxjs';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import type { EditedPart } from './edited-part';
import { focusNewRow } from './focus-new-row';
import { copyOriginList } from './follow-origin';
import type { FormItem, PiecesDefinition } from './form-definition';
import { generalItems } from './general-items';
import { layoutPart } from './form-layout';
import { ListHeadComponent } from './list-head.component';
import { ListItemComponent } from './list-item.component';
import type { FormBody } from './list-item.component';

/** Lists the child pieces of a property: open in a line or two each, or closed under a title. */
@Component({
  selector: 'app-piece-list',
  imports: [ListHeadComponent, ListItemComponent, NgTemplateOutlet, RemoveButtonComponent],
  templateUrl: './piece-list.component.html',
  host: { class: 'list', '(focusout)': 'sortAgain()' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PieceListComponent implements OnChanges {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) list!: PiecesDefinition;
  @Input({ required: true }) body!: TemplateRef<FormBody>;

  protected chosenKind = '';
  protected readonly generalItems = generalItems;
  private readonly notices = inject(NoticesService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly injector = inject(Injector);
  private readonly destroyRef = inject(DestroyRef);
  /** By id: saving replaces the pieces. */
  private readonly opened = new Set<string | null>();
  /**
   * Kept by id like the opened ones, and switched by inform() on its own, so a piece can be in one
   * set and not in the other.
   */
  private readonly informed = new Set<string | null>();
  /**
   * The rows in the order in which they are drawn.
   */
  private shown: readonly object[] = [];
  /**
   * The list that the rows were last made from. Undefined means that no row has a place to keep,
   * so all of them are sorted.
   */
  private read?: readonly object[];

  ngOnChanges(): void {
    this.read = undefined;
  }

  /** In their order as it was when a field was last left. No row moves away under the hand that edits it. */
  protected get pieces(): readonly object[] {
    const pieces = this.part.readList(this.list.property);
    // Compared by identity, so the rows are worked out again only when the part gives another
    // array.
    if (pieces !== this.read) {
      // Rows that are still in the list keep their places, removed ones drop out and new ones go
      // to the end. If b, a are shown and c is added, the result is b, a, c, even where sorting
      // would put c first.
      const known = this.read ? this.shown.filter((piece) => pieces.includes(piece)) : [];
      // Of a kind that is no more, an old list holds an empty object.
      const added = pieces.filter(
        (piece) => !known.includes(piece) && Object.keys(piece).length > 0,
      );
      this.read = pieces;
      this.shown = [...known, ...this.sort(added)];
    }
    return this.shown;
  }

  protected get kinds(): readonly string[] {
    const { kinds } = this.list;
    return typeof kinds === 'function' ? kinds() : kinds;
  }

  protected get chooseText(): string {
    return this.list.chooseText ?? 'Sélectionner une action';
  }

  /**
   * With kindNames the kind is fixed and the choice is stored in a property of the piece, and each
   * choice may occur only once. Without kindNames the choice itself is the kind, and it can be
   * added as often as wanted.
   */
  protected add(choice: string): void {
    const { firstValues, kindNames, property } = this.list;
    const pieces = this.part.readList(property);
    if (
      kindNames &&
      pieces.some((piece) => this.part.part(piece).read(kindNames.property) === choice)
    ) {
      this.notices.show(`Table ${choice} allready selected`);
      return;
    }
    const kind = kindNames?.kind ?? choice;
    const id = ComponentUtils.generatePieceId(kind);
    const named = kindNames && { [kindNames.property]: choice };
    // Later entries win: the choice replaces a first value of the same name, and the new id
    // replaces both.
    const piece = StaticDecoder.createClass<object>(kind, { ...firstValues, ...named, id });
    this.part.write(property, [...pieces, piece]);
    // Marked as open before the row is drawn, so that the new piece appears with its fields
    // showing.
    this.opened.add(id);
    focusNewRow(this.host.nativeElement, this.injector);
  }

  protected remove(piece: object): void {
    // Compares by identity, so the piece has to be one that the current list holds.
    const others = this.part.readList(this.list.property).filter((each) => each !== piece);
    this.part.write(this.list.property, others);
  }

  /** Runs when a field is left. The stored order stays as it is until somebody changes an order. */
  protected sortAgain(): void {
    const { pieces } = this;
    const sorted = this.sort(pieces);
    // Both conditions are needed: leaving a field must not count as a change when no order was
    // edited or the sequence stays. If the orders 1, 2, 3 become 1, 2, 4, nothing is written.
    const isReordered = pieces.some((piece) => this.part.part(piece).isChanged('queueOrder'));
    if (isReordered && sorted.some((piece, index) => piece !== pieces[index])) {
      // This alone moves no row: the getter meets a new array with the same pieces and keeps them
      // where they are shown, until moveRows() runs.
      this.part.write(this.list.property, sorted);
      // The press or the key that left the field has to reach what it aims at before the rows move.
      merge(fromEvent(document, 'click'), fromEvent(document, 'keyup'))
        .pipe(take(1), takeUntilDestroyed(this.destroyRef))
        .subscribe(() => this.moveRows());
    }
  }

  protected copyOriginList(): void {
    copyOriginList(this.part, this.list.property);
  }

  protected describe(piece: object): string {
    return this.list.describe ? this.part.part(piece).ask(this.list.describe) : '';
  }

  protected markOf(piece: object): string {
    return this.list.markOf ? this.part.part(piece).ask(this.list.markOf) : '';
  }

  protected itemsOf(piece: object): readonly FormItem[] {
    return layoutPart(piece as ConfigPiece);
  }

  protected isOpen({ id }: ConfigPiece): boolean {
    return this.opened.has(id);
  }

  protected toggle({ id }: ConfigPiece): void {
    toggle(this.opened, id);
  }

  protected isInformed({ id }: ConfigPiece): boolean {
    return this.informed.has(id);
  }

  protected inform({ id }: ConfigPiece): void {
    toggle(this.informed, id);
  }

  private moveRows(): void {
    const focused = document.activeElement as HTMLElement | null;
    // With no last list, no piece counts as known, so the next draw sorts all of them.
    this.read = undefined;
    // A browser takes the focus from what is moved.
    afterNextRender(() => focused?.focus(), { injector: this.injector });
  }

  private sort(pieces: readonly object[]): readonly object[] {
    // Sorts a copy, so that the array the part gave stays as it is. A list that isn't sorted is
    // returned unchanged.
    return this.list.isSorted ? new OrderByPipe().transform([...pieces], 'queueOrder') : pieces;
  }
}

/**
 * Deleting tells whether the item was there, so one call both checks and removes. Pieces without
 * an id share the entry null and switch together.
 */
function toggle(set: Set<string | null>, item: string | null): void {
  if (!set.delete(item)) {
    set.add(item);
  }
}
