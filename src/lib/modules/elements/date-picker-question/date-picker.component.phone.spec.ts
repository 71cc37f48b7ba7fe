/*
 * Tests the date question as a phone shows it: a read-only text field beside a native date input
 * that holds the calendar. Each case opens a form with one question, picks days through the native
 * input, and compares the shown text with the value that the form holds. The clock is frozen,
 * because empty answers and the limits depend on today.
 */
import type { DocumentRecord } from '#lib/documents/document-types';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';

describe('a date question on a phone', () => {
  const page = useTestPage();
  const field = () => page.find<HTMLInputElement>('input[readonly]');
  const picker = () => page.find<HTMLInputElement>('input[type=date]');
  const open = (values: object = {}, document?: DocumentRecord) => {
    const object = { id: 'day-id', key: 'day', ...values };
    return openForm(page, [{ class: 'DatePickerQuestion', object }], document);
  };
  // Setting the value from code fires no event, so the input event is sent by hand as a browser
  // would.
  const pick = (day: string) => {
    picker().value = day;
    picker().dispatchEvent(new Event('input'));
    page.check();
  };

  beforeEach(() => {
    // Months count from 0, so this is 5 March 2024. At 23:00 local time, a conversion to UTC would
    // give 6 March in zones west of Greenwich and fail the cases.
    vi.useFakeTimers({ now: new Date(2024, 2, 5, 23) });
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  // Empty answers become today in the save format. A stored ISO date is read even under dd/mm/yyyy
  // and held in that format from then on, while "unknown" stays untouched.
  it.each([
    { stored: undefined, saveFormat: 'yyyy-mm-dd', text: '05/03/2024', value: '2024-03-05' },
    { stored: '', saveFormat: 'dd/mm/yyyy', text: '05/03/2024', value: '05/03/2024' },
    { stored: '04/03/2020', saveFormat: 'dd/mm/yyyy', text: '04/03/2020', value: '04/03/2020' },
    { stored: '2020-12-25', saveFormat: 'dd/mm/yyyy', text: '25/12/2020', value: '25/12/2020' },
    { stored: 'unknown', saveFormat: 'yyyy-mm-dd', text: 'unknown', value: 'unknown' },
  ])('shows $stored as $text and holds $value', ({ stored, saveFormat, text, value }) => {
    const form = open({ saveFormat }, { day: stored });
    expect(field().value).toBe(text);
    expect(form.value).toEqual({ day: value });
    // Filling in or reformatting the day at opening must not count as a change by the user.
    expect(form.dirty).toBe(false);
  });

  it('begins as today although nobody has seen it', () => {
    const dynamicCondition = 'false';
    // getRawValue also includes disabled controls, which form.value leaves out.
    expect(open({ dynamicCondition }).getRawValue()).toEqual({ day: '2024-03-05' });
  });

  it('opens the calendar on its day, and keeps the one that is picked', () => {
    const showPicker = vi.fn();
    HTMLInputElement.prototype.showPicker = showPicker;
    const form = open({ minDate: 'current-year' }, { day: '2020-12-25' });
    picker().click();
    expect(showPicker).toHaveBeenCalledOnce();
    // The stored day lies before min and is still shown. With no maxDate, max is today.
    expect(picker()).toMatchObject({ value: '2020-12-25', min: '2024-01-01', max: '2024-03-05' });
    pick('2024-02-01');
    expect(field().value).toBe('01/02/2024');
    expect(form.value).toEqual({ day: '2024-02-01' });
    // Clearing the calendar sets an empty value, which DateAnswer replaces with today.
    pick('');
    expect(form.value).toEqual({ day: '2024-03-05' });
  });

  it('takes every day when the designer has chosen no limit', () => {
    const form = open({ minDate: 'none', maxDate: 'none' });
    pick('2030-01-01');
    expect(form.value).toEqual({ day: '2030-01-01' });
  });

  // One day before the first allowed day and one day after the last.
  it.each(['2023-12-31', '2024-03-06'])('refuses %s, which some pickers offer too', (day) => {
    const form = open({ minDate: 'current-year' }, { day: '2020-12-25' });
    pick(day);
    // The form keeps its former day but turns invalid, while the calendar goes on showing the
    // refused one.
    expect([form.value, form.invalid, picker().value]).toEqual([{ day: '2020-12-25' }, true, day]);
    expect(page.find('.error-message').textContent).toContain('out_of_bounds');
    // The first allowed day itself is accepted, and picking it lifts the error.
    pick('2024-01-01');
    expect([form.value, form.invalid]).toEqual([{ day: '2024-01-01' }, false]);
  });
});
