import { useTestPage } from '#lib/elements/framework/testing/test-page';
import type { Button } from './button.definition';

const page = useTestPage();

it.each([
  { style: 'big', shown: 'big text-no-wrap text-alignment-center' },
  { style: 'big text-wrap text-alignment-left', shown: 'big text-wrap text-alignment-left' },
  { style: null, shown: '' },
])('keeps the style $style as "$shown"', ({ style, shown }) => {
  const definition = page.show<Button>('Button', { style });
  page.show('Button', { style: definition.style });
  expect(definition.style ?? '').toBe(shown);
  expect(page.find('button').className.trim().split(/\s+/).slice(1).join(' ')).toBe(shown);
});
