/**
 * Where an area of the page was scrolled to. It is found again when the page was built anew, by what
 * stood at the upper edge of the area: what is above that may be less high by then.
 */
export class ScrollPlace {
  /** From the root of the document down to the area, the number of each child on the way. */
  private readonly wayToArea: number[];
  /** From the area down to what stood at its edge. */
  private readonly wayToEdge: number[];
  /** How far below the edge the area and each element on that way began. */
  private readonly tops: number[];
  private readonly left: number;

  constructor(area: Element) {
    this.wayToArea = getWay(document.documentElement, area);
    this.wayToEdge = getWay(area, findEdge(area));
    this.tops = follow(area, this.wayToEdge).map((element) => getTop(element, area));
    this.left = area.scrollLeft;
  }

  /** How deep in the document the area is. */
  get depth(): number {
    return this.wayToArea.length;
  }

  /** Scrolls the area there, or as near as what the page shows by now allows. */
  restore(): void {
    const area = this.findArea();
    area?.scrollBy({
      left: area.scrollLeft ? 0 : this.left,
      top: this.getDistance(area),
      behavior: 'instant',
    });
  }

  /** Whether the area was scrolled away from where `restore` had left it. */
  wasLeft(area: Element): boolean {
    if (area !== this.findArea()) {
      return false;
    }
    const distance = this.getDistance(area);
    const isAtEnd = area.scrollHeight - area.clientHeight - area.scrollTop < 1;
    return Math.abs(distance) >= 1 && !(distance > 0 && isAtEnd);
  }

  private findArea(): Element | undefined {
    return follow(document.documentElement, this.wayToArea)[this.depth];
  }

  private getDistance(area: Element): number {
    const elements = follow(area, this.wayToEdge);
    const last = elements.length - 1;
    return getTop(elements[last], area) - this.tops[last];
  }
}

/** What stands at the upper edge of an area: a row of a list, which is empty at first, or a smaller part. */
function findEdge(area: Element): Element {
  // The elements around the page are as high as the screen, whatever they hold.
  let edge = area.querySelector('main') ?? area;
  while (!edge.matches('[role=listitem]')) {
    const child = [...edge.children].find((element) => {
      const { height } = getBox(element);
      return height > 0 && getTop(element, area) + height > 0 && scrollsAlong(element);
    });
    if (!child) {
      break;
    }
    edge = child;
  }
  return edge;
}

/** What keeps its place on the screen, such as a bar or a hidden heading, tells nothing about the page behind it. */
function scrollsAlong(element: Element): boolean {
  return !['sticky', 'fixed', 'absolute'].includes(getComputedStyle(element).position);
}

/** How far below the upper edge of the area the element begins. */
function getTop(element: Element, area: Element): number {
  const edge = area === document.documentElement ? 0 : area.getBoundingClientRect().top;
  return getBox(element).top - edge;
}

/** A block of rows may have no box of its own, and stands where they do. */
function getBox(element: Element): DOMRect {
  const box = element.getBoundingClientRect();
  if (box.height > 0 || getComputedStyle(element).display !== 'contents') {
    return box;
  }
  const content = document.createRange();
  content.selectNodeContents(element);
  return content.getBoundingClientRect();
}

function getWay(outer: Element, inner: Element): number[] {
  const parent = inner.parentElement;
  return inner === outer || !parent
    ? []
    : [...getWay(outer, parent), [...parent.children].indexOf(inner)];
}

/** The element where a way begins, and those on it as far as they are there. */
function follow(start: Element, way: number[]): Element[] {
  const elements = [start];
  for (const index of way) {
    const child = elements[elements.length - 1].children[index];
    if (!child) {
      break;
    }
    elements.push(child);
  }
  return elements;
}
