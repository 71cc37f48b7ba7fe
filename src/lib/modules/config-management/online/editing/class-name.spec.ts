/*
 * Checks the order of refusals: a blank name first, then fewer than three characters once trimmed,
 * then characters other than a-z, 0-9 and the hyphen.
 */
import { findNameFault } from './class-name';

it.each([
  { name: ' ', fault: 'vide' },
  { name: 'ab', fault: '3 charactère' },
  { name: 'ab ', fault: '3 charactère' },
  { name: 'Title', fault: 'minuscules' },
  { name: 'my title', fault: 'minuscules' },
  { name: 'a.b{', fault: 'minuscules' },
])('refuses "$name" as a class', ({ name, fault }) => {
  expect(findNameFault(name)).toContain(fault);
});

it('takes a name that a style sheet can hold', () => {
  expect(findNameFault('title-2')).toBeUndefined();
});
