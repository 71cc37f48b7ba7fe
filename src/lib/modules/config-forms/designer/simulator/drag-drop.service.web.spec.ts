/*
 * Checks two sides of DragDropService: a drop that moves a standing element and rereads its open
 * form, and the search for the landing under a pointer. Both tests share one host with four
 * elements whose edges are set by hand, so the results follow from these numbers and not from a
 * real layout.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/model/state/static-online-config';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPiece } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { DragDropService } from './drag-drop.service';
import type { MarkedPlace } from './simulated-page';

useTestPlatform();

/** An element that stands at these edges. */
function standing(kind: string, left: number, top: number, right: number, bottom: number) {
  const element = document.createElement(kind);
  // DOMRect takes a width and a height, not the far edges: 200, 50, 400, 90 becomes a box 200 wide
  // and 40 high.
  element.getBoundingClientRect = () => new DOMRect(left, top, right - left, bottom - top);
  return element;
}

// A title, two buttons side by side, and a list.
const elements = [
  standing('app-element', 0, 0, 400, 40),
  standing('app-element', 0, 50, 200, 90),
  standing('app-element', 200, 50, 400, 90),
  standing('app-element', 0, 100, 400, 300),
];
const place = { host: standing('div', 0, 0, 400, 320), piece: { pieceName: 'PageBasic' } };
// The service keeps an element only if its nearest app-element or [data-place] ancestor is the
// host. Without this attribute, none of the four would be found.
place.host.dataset['place'] = '';
place.host.append(...elements);

it('shows in the form where the dragged element stands now', () => {
  registerTestKinds();
  // It starts in a cell of grid, so moving it out has to clear row and col as well.
  const inside = storedPiece('Panel', 'inside', { order: 0, row: '1', col: '1' });
  const panels = [storedPiece('Panel', 'grid', { order: 0, elements: [inside] })];
  useConfiguration([storedPage('home', { elements: panels })]);
  startDesigner();
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});
  StaticOnlineConfig.updateFocusedElement(inside);
  TestBed.inject(OpenPiecesService).open(inside).write('text', 'still typed');
  const service = TestBed.inject(DragDropService);
  service.dragged = { id: 'inside', kind: 'Panel', elementType: 'block' };
  const page = { host: place.host, piece: { id: 'page-home' } } as unknown as MarkedPlace;
  // The callback answers 'grid' for whichever element it gets, so the piece lands after grid,
  // directly on the page. This place has no row or col, so no cell is passed on.
  service.drop({ place: page, after: elements[0] }, () => 'grid');
  const { raw } = StaticOnlineConfig.focusedElement.value;
  expect(raw?.object).toEqual({ id: 'inside', order: 1 });
  expect(
    TestBed.inject(OpenPiecesService)
      .open(raw as StoredPiece)
      .read('text'),
  ).toBe('still typed');
});

// Here -1 means no element, as indexOf gives for undefined. At y -10 the pointer is above the host
// but within the margin of 30, and lands before everything. At y 70 both buttons share the height,
// so x decides: 50 is left of the second button, which starts at 200, and the first one is the
// answer.
it.each([
  { x: 50, y: -10, after: -1, beside: -1 },
  { x: 50, y: 20, after: 0, beside: -1 },
  { x: 50, y: 70, after: 1, beside: 1 },
  { x: 300, y: 70, after: 2, beside: 2 },
  { x: 300, y: 200, after: 3, beside: -1 },
  { x: 50, y: 310, after: 3, beside: -1 },
])('lands at $x, $y after element $after', ({ x, y, after, beside }) => {
  useConfiguration([storedPage('home')]);
  startDesigner();
  const service = TestBed.inject(DragDropService);
  service.dragged = { kind: 'Label', elementType: 'block' };
  const landing = service.findLanding([place as unknown as MarkedPlace], x, y);
  expect(elements.indexOf(landing?.after as HTMLElement)).toBe(after);
  expect(elements.indexOf(landing?.beside as HTMLElement)).toBe(beside);
});
