/*
 * Leaves a scrolled page and returns to it with the real service, in a document without layout.
 * Boxes made by hand and a clamped `scrollBy` stand in for the browser, so positions follow from
 * `scrollTop` alone. The same `home` object is shown and later named on the way back, because
 * places are kept by the identity of the page data.
 */
import { TestBed } from '@angular/core/testing';
import { PagePlaceService } from './page-place.service';

const ROW = 50;
const SCREEN = 100;

/** A list that scrolls below a heading that doesn't, laid out by hand since there is no screen. */
function showList(rows: number): HTMLElement {
  document.body.innerHTML = '<div><h1 style="position: absolute"></h1></div>';
  const area = document.body.firstElementChild as HTMLElement;
  const place = (element: Element, getTop: () => number, height: number) =>
    (element.getBoundingClientRect = () => new DOMRect(0, getTop(), 300, height));
  const countRows = () => area.childElementCount - 1;
  place(area, () => 0, SCREEN);
  // The heading has a height and lies at the edge, so it would be taken for what stands there if
  // its absolute position did not rule it out.
  place(area.children[0], () => 0, 1);
  Object.assign(area, {
    addRows: (count: number) => {
      for (let index = 0; index < count; index++) {
        const top = countRows() * ROW;
        const row = area.appendChild(document.createElement('div'));
        row.role = 'listitem';
        place(row, () => top - area.scrollTop, ROW);
      }
    },
    scrollBy: ({ top }: ScrollToOptions) => {
      const last = Math.max(0, countRows() * ROW - SCREEN);
      area.scrollTop = Math.min(last, area.scrollTop + (top ?? 0));
    },
  });
  addRows(area, rows);
  return area;
}

function addRows(area: HTMLElement, count: number): void {
  (area as HTMLElement & { addRows(count: number): void }).addRows(count);
}

it('returns to the place that was left, however late its rows come, until the user presses', async () => {
  const service = TestBed.inject(PagePlaceService);
  const [home, visit] = [{ currentRoute: 'home' }, { currentRoute: 'visit' }];
  service.showPage(home);
  const left = showList(20);
  left.scrollTop = 7 * ROW + 20;
  left.dispatchEvent(new Event('scroll'));
  // The class that reads places is loaded at the first scroll. Leaving before it is there would
  // store no place.
  await vi.dynamicImportSettled();
  service.leavePage();

  service.showPage(visit);
  service.hold();
  service.leavePage(home);
  const list = showList(3);
  service.showPage(home);
  service.hold();
  // Row 7 began 20 above the edge. Among three rows the way to it ends at the list itself, so the
  // distance is 0. With 20 rows it is 350 + 20 = 370.
  expect(list.scrollTop).toBe(0);
  addRows(list, 17);
  service.hold();
  expect(list.scrollTop).toBe(7 * ROW + 20);

  document.dispatchEvent(new Event('pointerdown'));
  list.scrollTop = 0;
  service.hold();
  expect(list.scrollTop).toBe(0);
});
