/*
 * Replays typing with set gaps between the keys and compares the text left in the field. A gap of
 * 8 ms counts as a scanner, while 120 ms exceeds the pause of 100 ms, so that each key of a person
 * begins anew.
 */
import { followScanner } from './follow-scanner';

const SCANNER = 8;
const PERSON = 120;

it.each([
  {
    what: 'two codes',
    typed: [
      ['4006381333931', SCANNER],
      ['4006381333932', SCANNER],
    ],
    text: '4006381333932',
  },
  {
    what: 'codes behind what a person has typed',
    typed: [
      ['No. ', PERSON],
      ['4711', SCANNER],
      ['4712', SCANNER],
    ],
    text: 'No. 4712',
  },
  {
    what: 'a code, an addition by hand and another code',
    typed: [
      ['4711', SCANNER],
      ['-b', PERSON],
      ['4712', SCANNER],
    ],
    text: '4711-b4712',
  },
  {
    what: 'a number that a person types twice',
    typed: [
      ['4711', PERSON],
      ['4711', PERSON],
    ],
    text: '47114711',
  },
] as const)('holds $text after $what', ({ typed, text }) => {
  const field = document.createElement('input');
  followScanner(field);
  let time = 0;
  const press = (key: string, gap: number) => {
    time += gap;
    // The constructor takes no time stamp, so the event gets an own property that hides the
    // inherited one.
    const event = new KeyboardEvent('keydown', { key });
    Object.defineProperty(event, 'timeStamp', { value: time });
    field.dispatchEvent(event);
  };
  for (const [keys, gap] of typed) {
    for (const key of keys) {
      // The key is announced before its character is added, as in a browser: the follower reads
      // the text before a code at its first key.
      press(key, gap);
      field.value += key;
    }
    press('Enter', gap);
    time += 1000;
  }
  expect(field.value).toBe(text);
});
