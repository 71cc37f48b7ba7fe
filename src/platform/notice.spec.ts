/*
 * Checks that a repeated notice replaces its earlier line and moves to the bottom.
 */
import { showNotice } from './notice';

it('shows the same line once, for as long as somebody last wanted', () => {
  const texts = () =>
    [...document.querySelectorAll('[role=status]')].map((each) => each.textContent);
  const hideFirst = showNotice('Saved');
  const hideOther = showNotice('Sent');
  const hideSecond = showNotice('Saved');
  expect(texts()).toEqual(['Sent', 'Saved']);
  // The repeat has already taken this element out, so the second line stays.
  hideFirst();
  hideOther();
  expect(texts()).toEqual(['Saved']);
  hideSecond();
  expect(texts()).toEqual([]);
});
