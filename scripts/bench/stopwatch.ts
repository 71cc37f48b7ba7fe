/** What tells that a page has arrived: something of this kind reaches the lower edge of the screen. */
export interface Arrival {
  selector: string;
  text?: string;
}

/** Takes the time in the measured browser page, in milliseconds. */
export interface Stopwatch {
  /** Waits until such an element stands painted, from the start of the page. */
  arrive(selector: string): Promise<number>;
  /** Presses a button, until the first screen of what it opens stands painted. */
  open(buttonText: string, arrival: Arrival): Promise<number>;
  /** Scrolls to the end of the page, until this text is on the screen. */
  jumpTo(lastText: string): Promise<number>;
  /** Begins to time each typed letter, until the screen has followed. */
  watchLetters(): void;
  readonly letterTimes: number[];
  /** How long the page was busy at a time since it was opened, where that was more than 50 ms. */
  longTasks: number[];
}

declare global {
  interface Window {
    stopwatch: Stopwatch;
  }
}

/** Runs in the browser, and so can't use anything outside itself. */
export function installStopwatch(): void {
  const nextPaint = () =>
    new Promise<void>((resolve) => {
      requestAnimationFrame(() => {
        // The next task comes after the frame was painted.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve();
        port2.postMessage(null);
      });
    });
  const measure = async (begin: () => void, isDone: () => boolean) => {
    await nextPaint();
    const start = performance.now();
    begin();
    do {
      await nextPaint();
    } while (!isDone());
    return performance.now() - start;
  };
  /** A page is laid out before it is painted. */
  const isPainted = (element: Element) => element.checkVisibility({ opacityProperty: true });
  const findAll = (selector: string, text?: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(
      (element) =>
        (text === undefined || element.textContent.trim() === text) && isPainted(element),
    );

  let openedAt = 0;
  new PerformanceObserver((list) => {
    const tasks = list.getEntries().filter(({ startTime }) => startTime >= openedAt);
    window.stopwatch.longTasks.push(...tasks.map(({ duration }) => duration));
  }).observe({ type: 'longtask' });

  window.stopwatch = {
    letterTimes: [],
    longTasks: [],
    async arrive(selector) {
      // To ask at each frame would keep the browser painting, and the page waiting.
      await new Promise<void>((resolve) => {
        const check = () => findAll(selector).length > 0 && resolve();
        new MutationObserver(check).observe(document, {
          childList: true,
          subtree: true,
          attributeFilter: ['class'],
        });
        check();
      });
      await nextPaint();
      return performance.now();
    },
    async open(buttonText, { selector, text }) {
      const time = await measure(
        () => findAll('button', buttonText)[0].click(),
        () =>
          findAll(selector, text).some(
            (element) => element.getBoundingClientRect().bottom >= innerHeight,
          ),
      );
      openedAt = performance.now();
      this.longTasks.length = 0;
      return time;
    },
    jumpTo: (lastText) =>
      measure(
        () => document.scrollingElement?.scrollTo({ top: 1e9, behavior: 'instant' }),
        () =>
          findAll('div', lastText).some((element) => {
            const { top, bottom, height } = element.getBoundingClientRect();
            return height > 0 && top >= 0 && bottom <= innerHeight;
          }),
      ),
    watchLetters() {
      const take = async () => {
        const start = performance.now();
        await nextPaint();
        this.letterTimes.push(performance.now() - start);
      };
      document.addEventListener('keydown', () => void take(), { capture: true });
    },
  };
}
