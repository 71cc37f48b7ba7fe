import { ElementRef, NgZone, afterEveryRender, inject } from '@angular/core';

const BUTTON = 'button:enabled';

/** One of the elements around a button, and how many come before the button in it. */
interface Surrounding {
  element: Element;
  index: number;
}

/**
 * When a button that has the focus is taken away, the next one gets it. Otherwise those who use keys or
 * listen would be nowhere. Called in the constructor of what holds the page.
 */
export function keepFocus(): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let button: Element | null = null;
  let surroundings: Surrounding[] = [];
  inject(NgZone).runOutsideAngular(() =>
    page.addEventListener('focusin', ({ target }) => {
      // Whoever was typing would press a button with the next blank.
      button = (target as Element).closest('button');
      surroundings = button ? findSurroundings(button, page) : [];
    }),
  );
  // After a new page has given the focus to its heading.
  afterEveryRender({
    read: () => {
      if (button && !button.isConnected && document.activeElement === document.body) {
        button = null;
        focusNeighbour(surroundings);
      }
    },
  });
}

function findSurroundings(button: Element, page: Element): Surrounding[] {
  const surroundings: Surrounding[] = [];
  for (let child = button; child !== page && child.parentElement; child = child.parentElement) {
    const element = child.parentElement;
    surroundings.push({ element, index: [...element.children].indexOf(child) });
  }
  return surroundings;
}

/** The nearest button that can have it: what took the place, or follows, or else what comes before. */
function focusNeighbour(surroundings: Surrounding[]): void {
  for (const { element, index } of surroundings.filter((each) => each.element.isConnected)) {
    const children = [...element.children];
    const neighbours = [...children.slice(index), ...children.slice(0, index).reverse()];
    for (const neighbour of neighbours) {
      const button = neighbour.matches(BUTTON) ? neighbour : neighbour.querySelector(BUTTON);
      (button as HTMLElement | null)?.focus({ preventScroll: true });
      if (document.activeElement !== document.body) {
        return;
      }
    }
  }
}
