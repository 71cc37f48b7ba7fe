import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';

describe('a time question in a browser', () => {
  const page = useTestPage();
  const field = () => page.find<HTMLInputElement>('input');
  const open = (hour?: string) => {
    const object = { id: 'hour-id', key: 'hour', required: true };
    return openForm(page, [{ class: 'TimePickerQuestion', object }], { hour });
  };

  it('holds the time as its field gives it', () => {
    const form = open('9:05');
    expect(field().value).toBe('09:05');
    expect(form.value).toEqual({ hour: '9:05' });
    field().value = '10:30';
    field().dispatchEvent(new Event('input'));
    expect(form.value).toEqual({ hour: '10:30' });
  });

  it('asks for its answer when the user leaves it without one', () => {
    vi.useFakeTimers();
    open();
    const countErrors = () => page.findAll('.error-message').length;
    expect(countErrors()).toBe(0);
    field().dispatchEvent(new Event('blur'));
    vi.runAllTimers();
    page.check();
    expect(countErrors()).toBe(1);
    vi.useRealTimers();
  });
});
