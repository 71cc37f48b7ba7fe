/*
 * Checks that a group container on a phone sorts its elements and scrolls only when told to.
 */
import { useTestPage } from '#lib/elements/framework/testing/test-page';

const page = useTestPage();

// The value 'horizontal' lies outside the definition's type, and with it no label appears at all.
it.each([
  { scroll: undefined, text: 'a,b', scrolls: false },
  { scroll: 'vertical', text: 'a,b', scrolls: true },
  { scroll: 'horizontal', text: '', scrolls: false },
])('shows "$text" with the scroll $scroll', ({ scroll, text, scrolls }) => {
  const label = (id: string, order: number) => ({
    class: 'Label',
    object: { id, text: id, order },
  });
  page.show('GroupContainer', { scroll, elements: [label('b', 1), label('a', 0)] });
  expect(page.getLabels().join()).toBe(text);
  expect(page.findAll('.scroll-view').length === 1).toBe(scrolls);
});
