import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DragDropService } from '#lib/config-forms/designer/simulator/drag-drop.service';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import type {
  ElementCategory,
  ElementRegistryEntry,
} from '#lib/config-management/registries/registry-entry';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/tree/config-browser.service';
import { findLineage, piecesIn } from '#lib/config-management/tree/pieces';

const COLUMNS: ElementCategory[][] = [
  ['basic', 'config-manager', 'container', 'form'],
  ['list', 'media', 'synchro', 'table'],
  ['collection', 'question'],
];

/** Offers every kind of element, to add one to the page. */
@Component({
  selector: 'app-element-palette',
  template: `
    @for (column of columns; track $index) {
      <div>
        @for (group of column; track group.category) {
          <h3>{{ group.category }}</h3>
          <ul>
            @for (kind of group.kinds; track kind.name) {
              <li>
                <button
                  type="button"
                  draggable="true"
                  [class]="kind.elementType + '-model'"
                  (click)="add(kind)"
                  (dragstart)="drag(kind)"
                  (dragend)="dragDrop.dragged = undefined"
                >
                  {{ labelOf(kind) }}
                </button>
              </li>
            }
          </ul>
        }
      </div>
    }
  `,
  host: { class: 'palette' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ElementPaletteComponent {
  protected readonly columns = COLUMNS.map((categories) =>
    categories
      .map((category) => ({
        category,
        kinds: StaticDecoder.elementDeclarations.filter(
          (kind) => kind?.elementCategory === category,
        ),
      }))
      .filter(({ kinds }) => kinds.length > 0),
  ) as { category: ElementCategory; kinds: ElementRegistryEntry[] }[][];

  protected readonly dragDrop = inject(DragDropService);
  private readonly translations = inject(TranslateService);

  protected drag({ name: kind, elementType }: ElementRegistryEntry): void {
    this.dragDrop.dragged = { kind, elementType };
  }

  /** Some kinds have no name in every language. */
  protected labelOf({ name }: ElementRegistryEntry): string {
    const key = `elementName.${name}`;
    const label = String(this.translations.instant(key));
    return label === key ? name : label;
  }

  /** The new element comes after the one in hand, or into it when that is the form that a question needs. */
  protected add({ name, elementType }: ElementRegistryEntry): void {
    const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
    const focused = StaticOnlineConfig.focusedElement.value.raw;
    if (!page) {
      return;
    }
    const isIntoForm = elementType === 'question' && focused?.class === 'Form';
    const parent = (isIntoForm ? focused : findLineage(page, focused?.object.id).at(1)) ?? page;
    const siblings = piecesIn(parent.object['elements']);
    const before =
      siblings.find(({ object }) => object.id === focused?.object.id) ?? siblings.at(-1);
    this.dragDrop.add(name, parent.object.id ?? '', before?.object.id);
  }
}
