import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import type {
  ElementCategory,
  ElementRegistryEntry,
} from '#lib/config-management/registries/registry-entry';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/tree/config-browser.service';
import { collectPieces, piecesIn } from '#lib/config-management/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';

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
                <button type="button" [class]="kind.elementType + '-model'" (click)="add(kind)">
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

  private readonly translations = inject(TranslateService);
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);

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
    const parent = (isIntoForm ? focused : focused && findParent(page, focused)) ?? page;
    const siblings = piecesIn(parent.object['elements']);
    const before =
      siblings.find(({ object }) => object.id === focused?.object.id) ?? siblings.at(-1);
    try {
      const id = this.manager.addElement(name, parent.object.id ?? '', before?.object.id)?.id;
      const stored = id && ConfigBrowserService.getConfigPieceById(id);
      if (stored) {
        StaticOnlineConfig.updateFocusedElement(stored);
      }
    } catch (failure) {
      this.notices.show((failure as Error).message);
    }
  }
}

function findParent(page: StoredPiece, { object }: StoredPiece): StoredPiece | undefined {
  return collectPieces([page]).find((piece) =>
    piecesIn(piece.object['elements']).some((element) => element.object.id === object.id),
  );
}
