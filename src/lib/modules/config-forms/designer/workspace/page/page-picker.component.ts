/*
 * Turns one text field into both a label and a search. At rest the field shows the current route
 * with its text selected; from the first key, typed holds the search and narrows the proposals.
 * Choosing a route only emits it, and the parent is expected to answer with a new currentRoute.
 * When the proposals close, the field goes back to the current route, whether or not something was
 * chosen.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import type { ElementRef, OnChanges, SimpleChanges } from '@angular/core';
import { MatAutocomplete, MatAutocompleteTrigger, MatOption } from '@angular/material/autocomplete';

/** Names the page on screen, and finds another one by a part of its route. */
@Component({
  selector: 'app-page-picker',
  imports: [MatAutocomplete, MatAutocompleteTrigger, MatOption],
  template: `
    <input
      #field
      id="page-selection"
      autocomplete="off"
      spellcheck="false"
      placeholder="Sélectionner une page"
      [matAutocomplete]="list"
      (focus)="selectText()"
      (click)="selectText()"
      (input)="typed = field.value"
    />
    <mat-autocomplete
      #list
      aria-label="Pages"
      [autoActiveFirstOption]="!!typed"
      [hideSingleSelectionIndicator]="true"
      (optionSelected)="chosen.emit($event.option.value)"
      (closed)="showCurrent()"
    >
      @for (route of matching; track route) {
        <mat-option [value]="route">{{ route }}</mat-option>
      } @empty {
        <mat-option disabled>Aucune page de ce nom</mat-option>
      }
    </mat-autocomplete>
  `,
  host: { class: 'field picker' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PagePickerComponent implements OnChanges {
  @Input({ required: true }) routes!: readonly string[];
  @Input({ required: true }) currentRoute!: string;
  @Output() readonly chosen = new EventEmitter<string>();

  /**
   * Static, so that the field is already there when the first ngOnChanges writes the route into
   * it.
   */
  @ViewChild('field', { static: true }) private field!: ElementRef<HTMLInputElement>;
  /** There from the first key until the proposals close. */
  protected typed?: string;

  ngOnChanges({ currentRoute }: SimpleChanges): void {
    // A route that changes in the middle of a search must not overwrite what is being typed. It is
    // shown when the proposals close.
    if (currentRoute && this.typed === undefined) {
      this.showCurrent();
    }
  }

  protected get matching(): readonly string[] {
    // Upper and lower case are alike, and the part may stand anywhere: "om" finds "Home". Before
    // the first key the part is empty, which matches every route.
    const part = this.typed?.toLowerCase() ?? '';
    return this.routes.filter((route) => route.toLowerCase().includes(part));
  }

  protected showCurrent(): void {
    // Cleared first, because selectText does nothing while there is a search.
    this.typed = undefined;
    this.field.nativeElement.value = this.currentRoute;
    if (document.activeElement === this.field.nativeElement) {
      this.selectText();
    }
  }

  /** The first key replaces the name of the page on screen. */
  protected selectText(): void {
    if (this.typed === undefined) {
      this.field.nativeElement.select();
    }
  }
}
