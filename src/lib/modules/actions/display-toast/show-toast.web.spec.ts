/*
 * Shows two toasts three seconds apart. The first one's timer would fire 1000 ms after the second
 * appears, so the check at 3999 ms proves that it was cancelled.
 */
import { showToast } from './show-toast';

it('shows the second toast for 4 seconds, too', () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="app-toast" hidden>T</div>';
  const toast = document.getElementById('app-toast') as HTMLElement;

  showToast('first');
  vi.advanceTimersByTime(3000);
  showToast('second');
  expect([toast.hidden, toast.textContent]).toEqual([false, 'second']);
  vi.advanceTimersByTime(3999);
  expect([toast.hidden, toast.textContent]).toEqual([false, 'second']);
  vi.advanceTimersByTime(1);
  expect([toast.hidden, toast.textContent]).toEqual([true, 'empty']);

  vi.useRealTimers();
  toast.remove();
});
