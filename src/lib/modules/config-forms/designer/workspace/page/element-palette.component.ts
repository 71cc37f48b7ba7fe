/*
 * Lists the declared kinds of element by category and adds one to the page on screen, by a click
 * or by a drag. A drag only hands the kind to DragDropService, which the simulator side then works
 * with. A click has no drop point, so the place is worked out from the focused element: its
 * lineage is searched for a parent that takes the type, then for the sibling to follow and the
 * grid cell to share. Both ways end in DragDropService, and nothing is written to the
 * configuration here.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  DragDropService,
  holdsQuestions,
  takesElements,
} from '#lib/config-forms/designer/simulator/drag-drop.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { NoticesService } from '#lib/config-management/online/notices.service';
import type { GridCell } from '#lib/config-management/online/online-config-manager.service';
import type {
  ElementCategory,
  ElementRegistryEntry,
  ElementType,
} from '#lib/config-management/model/registries/registry-entry';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { findLineage, piecesIn } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';

/**
 * The order here is the order on screen, from left to right and from top to bottom. A kind whose
 * category is missing from this table is not offered.
 */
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
                  (dragstart)="drag($event, kind)"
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
  /**
   * Worked out once, when the palette is created, so kinds declared later show up only in a new
   * palette. Empty entries among the declarations are passed over, and a category without kinds
   * gets no heading. The cast is needed because the filter does not take the empty entries out of
   * the type.
   */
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
  private readonly parameters = inject(ConfigParametersService);
  private readonly translations = inject(TranslateService);
  private readonly notices = inject(NoticesService);

  /** The page may have been tried out meanwhile, which takes no elements. */
  protected drag(event: DragEvent, { name: kind, elementType }: ElementRegistryEntry): void {
    this.parameters.setConfig();
    this.dragDrop.begin(event, { kind, elementType });
  }

  /** Some kinds have no name in every language. */
  protected labelOf({ name }: ElementRegistryEntry): string {
    const key = `elementName.${name}`;
    // The translation service gives the key itself back when it has no text for it, so a label
    // equal to the key means that the plain name is shown.
    const label = String(this.translations.instant(key));
    return label === key ? name : label;
  }

  /**
   * The new element comes after the one in hand, in its cell of a grid, or into it when that is the form or
   * the collection that a question needs.
   */
  protected add({ name, elementType }: ElementRegistryEntry): void {
    const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
    if (!page) {
      return;
    }
    const lineage = findLineage(page, StaticOnlineConfig.focusedElement.value.raw?.object.id);
    // Without a focused element on this page the lineage is empty, and the page itself stands in
    // as the only candidate.
    const parent = findPlace(lineage.length > 0 ? lineage : [page], name, elementType);
    if (!parent) {
      this.notices.show('Une question va dans un formulaire : sélectionnez-en un, puis cliquez');
      return;
    }
    const siblings = piecesIn(parent.object.elements);
    // The sibling to follow is the child of the parent that holds the element in hand, or is it.
    // With a label in a panel on the page, a parent panel gives the label, and a parent page gives
    // the panel. When the parent is itself in hand, none of its children is in the lineage, so the
    // last one is taken, or none if it is empty.
    const before = siblings.find((piece) => lineage.includes(piece)) ?? siblings.at(-1);
    const { row, col } = (before?.object ?? {}) as Partial<GridCell>;
    // A cell is passed on only for a grid, and only when the sibling has both a row and a column.
    const cell = parent.class === 'GridContainer' && row && col ? { row, col } : undefined;
    this.dragDrop.add(name, parent.object.id ?? '', before?.object.id, cell);
  }
}

/** The nearest place around the first piece that takes elements of a type. */
function findPlace(
  lineage: StoredPiece[],
  kind: string,
  elementType: ElementType,
): StoredPiece | undefined {
  // The lineage runs from the piece in hand outwards to the page, so the piece at an index of
  // around is the one that holds the piece at the same index of lineage.
  const [inHand, ...around] = lineage;
  const isNeededForm = elementType === 'question' && holdsQuestions(inHand, kind);
  // The button of a question stands in the question, which holds no others.
  const holders = around.filter(({ object }, index) =>
    piecesIn(object.elements).includes(lineage[index]),
  );
  // The piece in hand comes first only if it is what the question needs, or if nothing is around
  // it. Otherwise a selected container gets the new element beside it, not inside.
  const places = isNeededForm || around.length === 0 ? [inHand, ...holders] : holders;
  return places.find((piece) => takesElements(piece.class, elementType));
}
