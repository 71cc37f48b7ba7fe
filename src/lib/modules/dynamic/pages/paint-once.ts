import { TIMERS } from '#lib/shared/timers';
import { isAnswerAwaited } from '#lib/shared/utils/awaited-answers';

const unseenPages = new Set<HTMLElement>();

/** Whether the user still sees the page before: a press now was meant for that one. */
export function isPageUnseen(): boolean {
  return unseenPages.size > 0;
}

/**
 * Paints a page that opens once, with all that the device holds for it, so that nothing on it moves.
 * Until then its elements are laid out, but neither seen nor pressed.
 */
export function paintOnce(page: HTMLElement): void {
  let firstFrame = 0;
  unseenPages.add(page);
  const look = (): void => {
    // The frame itself may have begun long before, while the page was built.
    const now = performance.now();
    firstFrame ||= now;
    const isWaiting =
      now - firstFrame < TIMERS.firstPaint && (isAnswerAwaited() || isPictureAwaited(page));
    page.classList.toggle('app-opening', isWaiting);
    if (isWaiting) {
      requestAnimationFrame(look);
    } else {
      unseenPages.delete(page);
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
