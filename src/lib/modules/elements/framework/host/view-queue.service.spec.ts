/*
 * Runs the queue against a simulated layout in which eight elements fill the screen, and holds
 * idle time back until a test releases it. A form of forty elements is shown before each test, so
 * the first screen is already built and the others wait. The tests then go on by idle steps, by a
 * scroll, by views entered directly or by replacing the form.
 */
import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { ViewQueueService } from './view-queue.service';

const SCREENFUL = 8;

describe('on a long page', () => {
  const page = useTestPage();
  // The idle callback planned last; calling it lets one slice of the waiting views be built.
  let rest: () => void;

  const elements = Array.from({ length: 40 }, (_, order) => ({
    class: order === 30 ? 'SubmitButton' : 'Label',
    object: { id: `element-${order}`, order, text: `text ${order}` },
  }));
  // A waiting element is empty and yields no number, so this lists the orders of what is built, as
  // in "text 7" to 7.
  const getTexts = () =>
    page
      .findAll('app-element app-element > *')
      .map((view) => Number(view.textContent.replace(/\D/g, '')));
  const range = (length: number) => Array.from({ length }, (_, order) => order);
  /** Lets each element be as high as an eighth of the screen. */
  const layOut = (scrollTop: number) =>
    vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (
      this: Element,
    ) {
      const height = innerHeight / SCREENFUL;
      // An id without digits gives 0, so such an element stands at the top of the page.
      const top = Number(this.id.replace(/\D/g, '')) * height - scrollTop;
      return new DOMRect(0, top, 100, height);
    });

  beforeEach(() => {
    vi.stubGlobal(
      'DOMRect',
      class {
        readonly bottom: number;
        readonly right: number;
        constructor(
          readonly left: number,
          readonly top: number,
          readonly width: number,
          readonly height: number,
        ) {
          this.bottom = top + height;
          this.right = left + width;
        }
      },
    );
    vi.stubGlobal('requestIdleCallback', (callback: () => void) => (rest = callback));
    // Has to come before the form is shown, because the queue measures right after the first
    // render.
    layOut(0);
    page.show('Form', { elements, usePageData: false });
  });
  afterEach(() => vi.unstubAllGlobals());

  it('what is seen comes first, with all that can’t wait, and the rest while the page rests', () => {
    // Elements 0 to 8 are seen, since the top of 8 lies exactly on the lower edge. 9 was let in
    // before anything was measured, when a view counts 80 pixels, and 30 is the button that can't
    // wait.
    expect(getTexts()).toEqual([...range(10), 30]);
    const waitingElement = page.find('#element-35');
    expect(waitingElement.style.minHeight).toBe(`${innerHeight / SCREENFUL}px`);
    // A slow machine needs several steps.
    range(40).forEach(() => rest());
    expect(getTexts()).toEqual(range(40));
    expect(waitingElement.style.minHeight).toBe('');
  });

  it('what the user scrolls to comes at once', () => {
    // Puts 20 at the upper edge and 28 at the lower one, both still seen, while 39 is far below.
    layOut(20 * (innerHeight / SCREENFUL));
    document.dispatchEvent(new Event('scroll'));
    page.check();
    expect(getTexts()).toEqual(expect.arrayContaining(range(9).map((index) => index + 20)));
    expect(getTexts()).not.toContain(39);
  });

  it('the page follows what was built after a check', () => {
    const viewQueue = TestBed.inject(ViewQueueService);
    const build = vi.fn(() => NgZone.isInAngularZone());
    // Each new kind counts 80 pixels, so the screen is soon full and the loop ends with the first
    // view that has to wait. Only that one is built by the queue, after the check.
    while (viewQueue.enter(document.createElement('div'), {}, build));
    page.check();
    expect(build).toHaveReturnedWith(true);
  });

  it('nothing is built that has left before its turn', () => {
    page.set({ elementDefinition: page.show('Label', { text: 'alone' }) });
    // This callback was planned while the form stood, whose elements must have left the queue by
    // now.
    expect(() => rest()).not.toThrow();
    expect(page.text).toBe('alone');
  });
});
