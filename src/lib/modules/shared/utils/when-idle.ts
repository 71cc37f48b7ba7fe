/** Calls when the page rests, or after a tenth of a second. Not every browser tells when it does. */
export function whenIdle(work: () => void): void {
  if ('requestIdleCallback' in window) {
    requestIdleCallback(work, { timeout: 100 });
  } else {
    setTimeout(work, 20);
  }
}
