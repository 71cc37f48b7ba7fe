import { useTestPage } from '#lib/elements/framework/testing/test-page';

describe('a label', () => {
  const page = useTestPage();

  it('shows its text', () => {
    page.show('Label', { text: 'greeting' });
    expect(page.text).toBe('Hello');
  });
});
