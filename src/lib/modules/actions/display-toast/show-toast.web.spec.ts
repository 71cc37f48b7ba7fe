import { showToast } from './show-toast';

it('hides the second toast with the first one, 4 seconds after that', () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="app-toast" hidden>T</div>';
  const toast = document.getElementById('app-toast') as HTMLElement;

  showToast('first');
  vi.advanceTimersByTime(3000);
  showToast('second');
  expect([toast.hidden, toast.textContent]).toEqual([false, 'second']);
  vi.advanceTimersByTime(1000);
  expect([toast.hidden, toast.textContent]).toEqual([true, 'empty']);
  vi.advanceTimersByTime(3000);
  expect(toast.hidden).toBe(true);

  vi.useRealTimers();
  toast.remove();
});
