import { TIMERS } from '#lib/shared/timers';
import { isAnswerAwaited } from '#lib/shared/utils/awaited-answers';

/**
 * Paints a page that opens once, with all that the device holds for it, so that nothing on it moves.
 * Until then its elements are laid out, but neither seen nor pressed.
 */
export function paintOnce(page: HTMLElement): void {
  let firstFrame = 0;
  const look = (): void => {
    // The frame itself may have begun long before, while the page was built.
    const now = performance.now();
    firstFrame ||= now;
    const isWaiting =
      now - firstFrame < TIMERS.firstPaint && (isAnswerAwaited() || isPictureAwaited(page));
    page.classList.toggle('opening', isWaiting);
    if (isWaiting) {
      requestAnimationFrame(look);
    }
  };
  // By the next frame, the page has asked for all that it shows.
  requestAnimationFrame(look);
}

/** Whether a picture that the device holds is still being read. */
function isPictureAwaited(page: HTMLElement): boolean {
  const pictures = page.querySelectorAll<HTMLImageElement>('img[src^="blob:"]');
  return [...pictures].some(({ complete }) => !complete);
}
