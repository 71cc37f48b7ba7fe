/*
 * Checks when findRemainingPictures names the pictures that have to be fetched again and when it
 * holds back. The cases write pictures as letters: small ones have a name on the back end,
 * capitals were taken on this device.
 */
import { picturesHere } from '#lib/synchronisation/testing/test-pictures';
import { findRemainingPictures, TAKEN_HERE } from './remaining-pictures';

/** Each letter is a picture. */
function find(here: string, web: string, noted: string, before = noted): string {
  // The query differs from that of the noted names below, so pictures match only if it is left out
  // of the comparison.
  const webEntries = [...web].map((name) => ({ thumb: name, picture: `${name}.png?signed=2` }));
  const thumbnails = [...noted].map((name) => ({
    field: 'photos',
    fileName: name,
    picture: name < 'a' ? TAKEN_HERE : `${name}.png?signed=1`,
  }));
  const pictures = findRemainingPictures(
    picturesHere(here),
    webEntries,
    thumbnails,
    picturesHere(before),
  );
  // A dash is an entry with nothing to fetch, while an empty text means that the function has
  // answered no list.
  return pictures.map((picture) => picture?.[0] ?? '-').join('');
}

// With "a" here and "aN" on the web, N.png is unseen, but one own picture was noted as well: 1
// equals 1, and "a" is fetched. Where others have added "c", 1 unseen picture meets 0 own ones,
// and nothing is.
it.each([
  { when: 'none was removed', here: 'ab', web: 'ab', noted: 'ab', fetched: '' },
  { when: 'one was removed', here: 'ac', web: 'abc', noted: 'abc', fetched: 'ac' },
  { when: 'one was removed and one added', here: 'aN', web: 'ab', noted: 'ab', fetched: 'a-' },
  { when: 'one was only added', here: 'abN', web: 'ab', noted: 'ab', fetched: '' },
  { when: 'an own one is there already', here: 'aN', web: 'aN', noted: 'aN', fetched: '' },
  { when: 'an own one was removed', here: 'a', web: 'aN', noted: 'aN', fetched: 'a' },
  {
    when: 'an own one has come back under its name since',
    here: 'a',
    web: 'ab',
    noted: 'abN',
    before: 'ab',
    fetched: 'a',
  },
  { when: 'another stays beside an own one', here: 'aN', web: 'abN', noted: 'abN', fetched: 'a-' },
  { when: 'one of two equal ones was removed', here: 'a', web: 'aa', noted: 'a', fetched: 'a' },
  { when: 'others have added one', here: 'a', web: 'abc', noted: 'ab', fetched: '' },
  { when: 'nothing is known of it', here: 'a', web: 'ab', noted: '', fetched: '' },
  {
    when: 'others have removed one that is here',
    here: 'ab',
    web: 'ac',
    noted: 'abc',
    fetched: '',
  },
])('fetches "$fetched" when $when', ({ here, web, noted, before, fetched }) => {
  expect(find(here, web, noted, before)).toBe(fetched);
});
