/*
 * Runs the web date question in a form on a test page, with the clock faked so that bounds counted
 * from today come out the same on each run. The tests open the form with the settings they need,
 * change either the field through DOM events or the form through patchValue, and compare the two
 * sides. A change of the form needs page.check() before the field is read.
 */
import type { DocumentRecord } from '#lib/documents/document-types';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';

describe('a date question in a browser', () => {
  const page = useTestPage();
  const field = () => page.find<HTMLInputElement>('input');
  const open = (values: object = {}, document?: DocumentRecord) => {
    const object = { id: 'day-id', key: 'day', ...values };
    return openForm(page, [{ class: 'DatePickerQuestion', object }], document);
  };
  // Setting the value from a script fires no event, so the input event is sent by hand.
  const type = (text: string) => {
    field().value = text;
    field().dispatchEvent(new Event('input'));
    page.check();
  };

  beforeEach(() => {
    vi.useFakeTimers({ now: new Date(2024, 5, 15) });
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  it.each([
    { today: [2024, 5, 15], bounds: {}, min: '1938-01-01', max: '2027-01-01' },
    { today: [2024, 0, 15], bounds: {}, min: '1938-01-01', max: '2026-01-01' },
    {
      today: [2024, 0, 15],
      bounds: { minDate: 'now', maxDate: 'current-year' },
      min: '2024-01-15',
      max: '2023-01-01',
    },
    {
      today: [2024, 5, 15],
      bounds: { minDate: '2020-05-31', maxDate: 'soon' },
      min: '2020-05-31',
      max: '',
    },
  ])('offers the days from $min to "$max" for $bounds', ({ today, bounds, min, max }) => {
    // The clock is set before the form opens because the component works out its bounds once, on
    // init. On 15 January 2024 the current year counts as 2023, hence the latest day 2026-01-01.
    vi.setSystemTime(new Date(today[0], today[1], today[2]));
    open(bounds);
    expect(field()).toMatchObject({ min, max, value: '' });
  });

  it.each([
    { saveFormat: 'yyyy-mm-dd', stored: '2021-03-04', chosen: '2021-03-05' },
    { saveFormat: 'dd/mm/yyyy', stored: '04/03/2021', chosen: '05/03/2021' },
  ])('holds the day as $saveFormat', ({ saveFormat, stored, chosen }) => {
    const form = open({ saveFormat }, { day: stored });
    // The field holds ISO text whatever the save format is, and opening the form must not rewrite
    // the stored text.
    expect(field().value).toBe('2021-03-04');
    expect(form.value).toEqual({ day: stored });
    type('2021-03-05');
    expect(form.value).toEqual({ day: chosen });
    form.patchValue({ day: '' });
    page.check();
    expect(field().value).toBe('');
    type('2021-03-05');
    // Clearing the field stores an empty text, not null.
    type('');
    expect(form.value).toEqual({ day: '' });
    expect(field().value).toBe('');
  });

  it('is refused while a part is missing, until the form has another day', () => {
    const form = open({}, { day: '2021-03-04' });
    // The value is empty for a cleared field and for a half-typed day alike; badInput tells them
    // apart. The property is configurable because a second call defines it again, which would
    // otherwise throw.
    const leaveIncomplete = () => {
      field().value = '';
      // What a browser says of "03/dd/2021".
      Object.defineProperty(field(), 'validity', { value: { badInput: true }, configurable: true });
      field().dispatchEvent(new Event('input'));
      field().dispatchEvent(new Event('blur'));
      page.check();
    };
    leaveIncomplete();
    expect([form.value, form.valid, form.dirty]).toEqual([{ day: '2021-03-04' }, false, true]);
    expect(field().value).toBe('');
    form.patchValue({ day: '2021-03-05' });
    page.check();
    expect([form.valid, field().value]).toEqual([true, '2021-03-05']);
    // The first day is accepted again too: the refusal belonged to the unfinished entry, not to
    // that day.
    form.patchValue({ day: '2021-03-04' });
    page.check();
    expect(form.valid).toBe(true);
    leaveIncomplete();
    page.leave();
    expect([form.value, form.valid]).toEqual([{ day: '2021-03-04' }, true]);
  });
});
