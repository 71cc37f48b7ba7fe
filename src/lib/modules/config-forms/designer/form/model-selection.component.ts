/*
 * Offers style models in a select and copies the values of the chosen one into the edited part.
 * Only properties whose field is marked as modelled in the given items are written; other values
 * of the model are skipped.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { ChosenEntryDirective } from '#lib/config-forms/designer/fields/chosen-entry.directive';
import type { EditedPart } from './edited-part';
import type { FormItem, StyleModel } from './form-definition';

/** Writes the values of a style model into the fields beside it that may take them. */
@Component({
  selector: 'app-model-selection',
  imports: [ChosenEntryDirective],
  template: `
    <label for="model-selection">Modèle à appliquer</label>
    <span class="field">
      <select id="model-selection" (chosen)="selectModel($event.value)">
        <option value=""></option>
        @for (model of models; track model.id) {
          <option [value]="model.id">{{ model.name }}</option>
        }
      </select>
    </span>
  `,
  host: { class: 'row' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ModelSelectionComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) models!: readonly StyleModel[];
  @Input({ required: true }) items!: readonly FormItem[];

  /**
   * The blank entry matches no model, so choosing it writes nothing and leaves earlier values in
   * place. If a model holds color and width but only color is modelled, only color is written.
   */
  protected selectModel(modelId: string): void {
    const model = this.models.find(({ id }) => id === modelId);
    const properties = findModelled(this.items);
    for (const [property, value] of Object.entries(model?.values ?? {})) {
      if (properties.includes(property)) {
        this.part.write(property, value);
      }
    }
  }
}

/**
 * Searches lines and groups at any depth. Other kinds of items contribute nothing.
 */
function findModelled(items: readonly FormItem[]): string[] {
  return items.flatMap((item) => {
    if (item.item === 'field') {
      return item.isModelled ? [item.property] : [];
    }
    return item.item === 'line' || item.item === 'group' ? findModelled(item.items) : [];
  });
}
