/*
 * Checks which names of the back end are matched to files of this device, written as short strings
 * such as "A1" for file A and name 1.
 */
import { picturesHere } from '#lib/synchronisation/testing/test-pictures';
import { findNewNames } from './file-names';

/** Each letter is a picture, each digit what the back end calls one. */
function find(here: string, web: string, noted: string): string {
  const webEntries = [...web].map((name) => ({ thumb: 'thumb', picture: `${name}?signed=2` }));
  // The signature differs from the one above, so names match only by path. An empty note yields a
  // key of undefined, which no lookup asks for.
  const names = noted.split(' ').map(([file, name]) => [file, `${name}?signed=1`] as const);
  const found = findNewNames(picturesHere(here), webEntries, new Map(names));
  return found.map(({ fileName, picture }) => fileName + picture[0]).join(' ');
}

// Known pairs drop out first, and the rest pair up by order only if their counts agree. In the
// last case they do, two and two, but b is not held here, so nothing is found.
it.each([
  { when: 'all are new', here: 'AB', web: '12', noted: '', found: 'A1 B2' },
  { when: 'all are known', here: 'AB', web: '12', noted: 'A1 B2', found: '' },
  { when: 'one is new', here: 'AbC', web: '312', noted: 'b1 C2', found: 'A3' },
  { when: 'all are called anew', here: 'AB', web: '34', noted: 'A1 B2', found: 'A3 B4' },
  { when: 'one is there twice', here: 'AB', web: '11', noted: 'A1', found: 'B1' },
  { when: 'others have added one', here: 'A', web: '12', noted: '', found: '' },
  { when: 'others took one that nobody noted', here: 'Ab', web: '12', noted: '', found: '' },
])('finds "$found" when $when', ({ here, web, noted, found }) => {
  expect(find(here, web, noted)).toBe(found);
});
