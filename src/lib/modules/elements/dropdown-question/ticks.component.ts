/*
 * Turns a press on an item into a new list of chosen values and emits it. It leaves its own input
 * as it is, so the ticks follow only once the parent passes the emitted list back in.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  Output,
  inject,
} from '@angular/core';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { findItem } from './choice';
import type { DropDownItem } from './drop-down-item.service';

/** Offers several items at once, each with a tick. */
@Component({
  selector: 'app-ticks',
  templateUrl: './ticks.component.html',
  styleUrl: './ticks.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TicksComponent {
  @Input({ required: true }) items!: DropDownItem[];
  /** The chosen values, those that are not among the items included. */
  @Input({ required: true }) choice!: unknown[];
  @Output() readonly choiceChange = new EventEmitter<unknown[]>();

  protected readonly translator = inject(TextTranslatorService);

  protected get chosenItems(): Set<unknown> {
    return new Set(this.choice.map((value) => findItem(this.items, value)));
  }

  protected toggle(item: DropDownItem): void {
    // Values that match no item stay among the others: with items 1 and 2 and the choice [1, 9],
    // toggling 1 emits [9] and toggling 2 emits [1, 9, 2].
    const others = this.choice.filter((value) => findItem(this.items, value) !== item);
    const isChosen = others.length < this.choice.length;
    this.choiceChange.emit(isChosen ? others : [...others, item.value]);
  }
}
