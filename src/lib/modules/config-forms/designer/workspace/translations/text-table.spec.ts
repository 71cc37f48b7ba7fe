/*
 * Checks the translation of a table into lines and back, the errors for unreadable lines, and the
 * merge of typed texts with a table that changed meanwhile.
 */
import {
  convertFromObject,
  convertToIObject,
  findEntriesWithoutLine,
  takeOverTexts,
} from './text-table';

const lines = { 'open.hours': ' 08:30: to 17:00 ', empty: '' };
/**
 * Each entry breaks another condition for a line: a line break in the text, a colon in the key, a
 * key of one character, a value that is no string.
 */
const others = { help: 'One\nTwo', 'Total:': 'Sum', x: 'short', nested: { a: 'b' } };
const table = { ...others, ...lines } as unknown as Record<string, string>;

it('gives back what it wrote, and sets aside what no line can hold', () => {
  expect(convertToIObject(convertFromObject(table))).toEqual(lines);
  expect(findEntriesWithoutLine(table)).toEqual(others);
});

// Empty rows are skipped but still counted, so in the first case the faulty row has number 2.
it.each([
  { text: 'ok:1\n\nno colon\n:x', line: 2, message: 'no ":" on row no colon' },
  { text: 'a:b', line: 0, message: 'a key should have at least 2 char, at a:b' },
  { text: '\n ', line: 1, message: 'no ":" on row  ' },
])('names the first line that is wrong: $message', ({ text, line, message }) => {
  expect(() => convertToIObject(text)).toThrow(expect.objectContaining({ line, message }));
});

it('keeps what was saved elsewhere while the table was typed', () => {
  const base = { same: '1', typed: '2', saved: '3', removed: '4', gone: '5' };
  const typed = { same: '1', typed: 'new', saved: '3', gone: '5', added: '6' };
  const current = { same: '1', typed: '2', saved: 'newer', removed: '4', dialog: '7' };
  // removed was deleted by typing and gone was deleted elsewhere, so neither comes back.
  expect(takeOverTexts(current, base, typed)).toEqual({
    same: '1',
    typed: 'new',
    saved: 'newer',
    added: '6',
    dialog: '7',
  });
});

it('takes the last of two lines with the same key, in the place of the first', () => {
  expect(Object.entries(convertToIObject('aa:1\nbb:2\naa:3'))).toEqual([
    ['aa', '3'],
    ['bb', '2'],
  ]);
});
