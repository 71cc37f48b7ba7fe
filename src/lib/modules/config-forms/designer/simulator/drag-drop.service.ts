import { Injectable, inject } from '@angular/core';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import type { GridCell } from '#lib/config-management/online/online-config-manager.service';
import type { ElementType } from '#lib/config-management/model/registries/registry-entry';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type { StoredPiece } from '#lib/documents/config-document';
import type { MarkedPlace } from './simulated-page';

/** A new element of a kind, or one that stands on the page already. */
export interface DraggedElement {
  readonly kind: string;
  readonly elementType: ElementType;
  readonly id?: string;
}

/** Where a drop lands: in a place, after one of its elements or before all of them. */
export interface Landing {
  readonly place: MarkedPlace;
  readonly after?: Element;
  /** The element that it would stand beside, not above, as styles may have it. */
  readonly beside?: Element;
}

/** A little around a place counts as on it, where no other place is. */
const MARGIN = { above: 30, below: 5 };

/** These hold questions only inside a form. */
const ONLY_BLOCKS = [
  'PageBasic',
  'PageScrollView',
  'Button',
  'SubmitButton',
  'CollectionContainer',
  'ListBasic',
];

/** Whether elements of a type can stand in a piece of that kind. */
export function takesElements(kind: string, elementType: ElementType | undefined): boolean {
  return elementType === 'block' || !ONLY_BLOCKS.includes(kind);
}

/** Whether a piece is there for questions of a kind. No collection holds another one. */
export function holdsQuestions(piece: StoredPiece, kind: string): boolean {
  return piece.class === 'Form' || (piece.class === 'Collection' && kind !== 'Collection');
}

/** Knows what is dragged, where on the page it would land, and takes it there. */
@Injectable({ providedIn: 'root' })
export class DragDropService {
  dragged?: DraggedElement;

  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  private readonly openPieces = inject(OpenPiecesService);

  /** Some browsers carry nothing that has no data. Of this kind, no field takes them for its text. */
  begin({ dataTransfer }: DragEvent, dragged: DraggedElement): void {
    dataTransfer?.setData('application/x-element', dragged.kind);
    this.dragged = dragged;
  }

  /** The innermost place under the pointer that takes the element. */
  findLanding(places: readonly MarkedPlace[], x: number, y: number): Landing | undefined {
    const { dragged } = this;
    const depthOf = ({ host }: MarkedPlace) =>
      places.filter((around) => around.host.contains(host)).length;
    const findAround = (margin: typeof MARGIN) =>
      places
        .filter(({ host, piece }) => {
          const { top, bottom, left, right } = host.getBoundingClientRect();
          return (
            takesElements(piece.pieceName, dragged?.elementType) &&
            y >= top - margin.above &&
            y <= bottom + margin.below &&
            x >= left &&
            x <= right
          );
        })
        .toSorted((one, other) => depthOf(other) - depthOf(one))
        .at(0);
    const place = findAround({ above: 0, below: 0 }) ?? findAround(MARGIN);
    if (!dragged || !place) {
      return undefined;
    }
    const elements = findElements(place.host);
    const index = elements.findLastIndex((element) => {
      const { top, bottom, left, right } = element.getBoundingClientRect();
      // Its name stands above an element, and what lands there comes before it.
      const isBelowName = top + heightOfName(element) <= y;
      return bottom < y || (top <= y && (right <= x || (left <= x && isBelowName)));
    });
    const [after, next] = [elements[index], elements[index + 1]];
    const beside = [after, next].find((element) => standsBeside(element, elements, y));
    return { place, after, beside };
  }

  drop({ place, after }: Landing, idOf: (element: Element) => string | undefined): void {
    const { dragged } = this;
    const parentId = place.piece.id ?? '';
    const afterId = (after && idOf(after)) ?? `first-place-container-${parentId}`;
    const cell = place.row && place.col ? { row: place.row, col: place.col } : undefined;
    if (dragged?.id === undefined) {
      this.add(dragged?.kind ?? '', parentId, afterId, cell);
    } else if (dragged.id !== afterId) {
      this.change(() => this.manager.moveElement(dragged.id ?? '', afterId, parentId, cell));
      const inHand = StaticOnlineConfig.focusedElement?.value.raw?.object.id;
      if (inHand) {
        // Its form says where it stands.
        this.openPieces.reread(inHand);
      }
    }
  }

  /** The new element is the one in hand from then on. */
  add(kind: string, parentId: string, afterId?: string, cell?: GridCell): void {
    this.change(() => {
      const id = this.manager.addElement(kind, parentId, afterId, cell)?.id;
      const stored = id && ConfigBrowserService.getConfigPieceById(id);
      if (stored) {
        StaticOnlineConfig.updateFocusedElement(stored);
      }
    });
  }

  private change(edit: () => void): void {
    try {
      edit();
    } catch (failure) {
      this.notices.show((failure as Error).message);
    }
  }
}

function heightOfName(element: Element): number {
  return parseFloat(getComputedStyle(element, '::before').height) || 0;
}

/** Whether the element shares the height of the pointer with others. */
function standsBeside(element: Element | undefined, elements: readonly Element[], y: number) {
  const atHeight = elements.filter((each) => {
    const { top, bottom } = each.getBoundingClientRect();
    return top <= y && bottom >= y;
  });
  return !!element && atHeight.length > 1 && atHeight.includes(element);
}

/** The elements that stand in a place itself, in their order. */
function findElements(place: Element): Element[] {
  return [...place.querySelectorAll('app-element')].filter(
    (element) => element.parentElement?.closest('app-element, [data-place]') === place,
  );
}
