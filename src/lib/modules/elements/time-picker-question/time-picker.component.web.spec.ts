/*
 * Tests the time question with the browser's own field: how a stored time enters it, and which
 * message appears once the user leaves it. Messages come after timers have run, so those tests use
 * fake timers and refresh the page before they look.
 */
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';

describe('a time question in a browser', () => {
  const page = useTestPage();
  const field = () => page.find<HTMLInputElement>('input');
  // Without an argument the form opens with no time, and since the question is required, that
  // counts as an error.
  const open = (hour?: string) => {
    const object = { id: 'hour-id', key: 'hour', required: true };
    return openForm(page, [{ class: 'TimePickerQuestion', object }], { hour });
  };

  it('holds the time as its field gives it', () => {
    const form = open('9:05');
    expect(field().value).toBe('09:05');
    // Only the field gets the padded "09:05"; the form keeps "9:05" until the user enters
    // something.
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
    // The effect of leaving the field is delayed, so the timers must run before the page is
    // checked.
    vi.runAllTimers();
    page.check();
    expect(countErrors()).toBe(1);
    vi.useRealTimers();
  });

  it('says what is wrong now, and not what was', () => {
    vi.useFakeTimers();
    const { env } = EnvironmentLoader;
    // A copy replaces the environment, so the original object stays unchanged and can be put back
    // at the end.
    EnvironmentLoader.env = { ...env, configDisplay: false };
    open();
    const leaveWith = (badInput: boolean) => {
      // `validity` is read-only on the element, so a property of its own hides it. It has to be
      // configurable, because the second call defines it again.
      Object.defineProperty(field(), 'validity', { value: { badInput }, configurable: true });
      field().dispatchEvent(new Event('input'));
      field().dispatchEvent(new Event('blur'));
      vi.runAllTimers();
      page.check();
      return page.find('.error-message').textContent.trim();
    };
    // A half-typed time leaves the field's value empty, yet the message must speak of an
    // incomplete time and not of a missing one.
    expect(leaveWith(true)).toBe('validation_incomplete_time_error_message');
    expect(leaveWith(false)).toBe('validation_required_error_message');
    EnvironmentLoader.env = env;
    vi.useRealTimers();
  });
});
