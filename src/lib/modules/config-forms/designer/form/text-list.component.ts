/*
 * Edits one property of a part as a list of one-line texts. The template reads the list from the
 * part through texts; adding, typing and removing each build a new array and hand it to write, so
 * the component keeps no copy of its own.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import type { EditedPart } from './edited-part';
import type { TextsDefinition } from './form-definition';

/** Lists plain texts. Each is known by its place, so two may be equal and none loses the cursor. */
@Component({
  selector: 'app-text-list',
  imports: [RemoveButtonComponent],
  template: `
    <div class="list-head">
      <h3>{{ list.title }}</h3>
      <span class="grow"></span>
      <button class="btn text" type="button" (click)="write([...texts, ''])">
        <i class="i i-add"></i>
        {{ list.addText }}
      </button>
    </div>
    @for (text of texts; track $index; let index = $index) {
      <div class="short">
        <span class="field grow">
          <input
            #input
            class="mono"
            autocomplete="off"
            [placeholder]="list.placeholder"
            [attr.aria-label]="list.placeholder + ' ' + (index + 1)"
            [value]="text"
            (input)="write(texts.with(index, input.value))"
          />
        </span>
        <button
          app-remove
          class="small"
          [itemName]="index + 1"
          (click)="write(texts.toSpliced(index, 1))"
        ></button>
      </div>
    }
  `,
  host: { class: 'list' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextListComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) list!: TextsDefinition;

  /**
   * A null or missing property reads as an empty list, so the first press on the add button writes
   * ['']. The cast checks nothing: the property has to hold strings.
   */
  protected get texts(): readonly string[] {
    return (this.part.read(this.list.property) as string[] | null | undefined) ?? [];
  }

  /**
   * Takes the whole list, not one entry: removing index 0 from ['a', 'b'] writes ['b'].
   */
  protected write(texts: readonly string[]): void {
    this.part.write(this.list.property, texts);
  }
}
