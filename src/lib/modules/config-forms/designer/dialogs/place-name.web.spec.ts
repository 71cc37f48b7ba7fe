/*
 * Checks the wording that describeValue gives to a changed style. Phone values appear in brackets
 * once one of them differs from the web, a class joins its properties with semicolons, and an
 * object of neither shape comes out as JSON.
 */
import { describeValue } from './place-name';

const size = { propertyName: 'font-size', webValue: '15', webUnit: 'px' };
const everywhere = { androidValue: '15', androidUnit: 'px', iosValue: '15', iosUnit: 'px' };

it.each([
  { value: { ...size, ...everywhere }, text: 'font-size: 15px' },
  {
    value: { ...size, ...everywhere, iosValue: '17' },
    text: 'font-size: 15px (Android 15px, iOS 17px)',
  },
  {
    value: {
      className: 'hint',
      properties: {
        size: { ...size, ...everywhere },
        weight: { ...everywhere, propertyName: 'top', webValue: '15', webUnit: 'px' },
      },
    },
    text: 'font-size: 15px; top: 15px',
  },
  { value: { other: 1 }, text: '{"other":1}' },
])('describes a changed style as $text', ({ value, text }) => {
  expect(describeValue(value)).toBe(text);
});
