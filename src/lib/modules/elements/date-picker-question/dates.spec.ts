/*
 * Checks readDate by writing each result back as ISO text, so that local calendar days are
 * compared and the time zone of the machine doesn't matter.
 */
import { formatDate, readDate } from './dates';

const FRENCH = 'dd/mm/yyyy';
const ISO = 'yyyy-mm-dd';

it.each([
  { value: '05/03/2024', mask: FRENCH, day: '2024-03-05' },
  { value: '2024-03-05', mask: FRENCH, day: '2024-03-05' },
  { value: '2024-03-05', mask: ISO, day: '2024-03-05' },
  { value: '2024-03-05T23:30:00', mask: FRENCH, day: '2024-03-05' },
  { value: new Date(2024, 2, 5, 23).getTime(), mask: ISO, day: '2024-03-05' },
  { value: '31/02/2024', mask: FRENCH, day: undefined },
  { value: '05/03/2024', mask: ISO, day: undefined },
  { value: 'tomorrow', mask: ISO, day: undefined },
  { value: '', mask: ISO, day: undefined },
  { value: null, mask: ISO, day: undefined },
])('reads $value by $mask as $day', ({ value, mask, day }) => {
  // An unreadable value stays undefined here instead of reaching formatDate, which would throw on
  // it.
  const date = readDate(value, mask);
  expect(date && formatDate(date, ISO)).toBe(day);
});
