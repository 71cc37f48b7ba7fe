import { TestBed } from '@angular/core/testing';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import {
  storedPage,
  useConfiguration,
} from '#lib/config-management/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { DragDropService } from './drag-drop.service';
import type { MarkedPlace } from './simulated-page';

useTestPlatform();

/** An element that stands at these edges. */
function standing(kind: string, left: number, top: number, right: number, bottom: number) {
  const element = document.createElement(kind);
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
place.host.dataset['place'] = '';
place.host.append(...elements);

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
