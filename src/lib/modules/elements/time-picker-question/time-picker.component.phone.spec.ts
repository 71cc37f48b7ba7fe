/*
 * Checks on a phone that opening a form leaves the stored time as it is, and that only a choice on
 * the clock replaces it.
 */
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';

const page = useTestPage();

// The clock needs two digits for the hour and gets no seconds, so "12:30:45" starts it at "12:30".
// A text that is no time, such as "noon", starts it empty.
it.each([
  { stored: '', start: '' },
  { stored: '7:05', start: '07:05' },
  { stored: '12:30:45', start: '12:30' },
  { stored: 'noon', start: '' },
])('keeps "$stored" until the clock, which begins at "$start", gives another time', (times) => {
  const question = { class: 'TimePickerQuestion', object: { id: 'hour-id', key: 'hour' } };
  const form = openForm(page, [question], { hour: times.stored });
  const field = page.find<HTMLInputElement>('input[readonly]');
  const clock = page.find<HTMLInputElement>('input[type=time]');
  expect(form.value).toEqual({ hour: times.stored });
  // The read-only field shows the stored text unchanged, even where the clock begins elsewhere.
  expect([field.value, clock.value]).toEqual([times.stored, times.start]);
  clock.value = '09:05';
  clock.dispatchEvent(new Event('input'));
  page.check();
  expect([form.value, field.value]).toEqual([{ hour: '09:05' }, '09:05']);
});
