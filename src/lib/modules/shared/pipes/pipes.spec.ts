/*
 * Calls the transform of three pipes directly, without a view, and holds on to their less obvious
 * results: sorting in place, ties, missing values and codes that are too large.
 */
import { FromCharCode } from './from-char-code.pipe';
import { KeysPipe } from './keys.pipe';
import { OrderByPipe } from './order-by.pipe';

describe('orderByPipe', () => {
  const pipe = new OrderByPipe();

  it.each([
    {
      name: 'numbers in texts',
      keys: [],
      orders: ['10', '9', ' 2 ', 1],
      expected: [1, ' 2 ', '9', '10'],
    },
    { name: 'texts', keys: ['order'], orders: ['b', 'B', 'a'], expected: ['B', 'a', 'b'] },
    {
      name: 'missing values in their place',
      keys: [],
      orders: [null, 2, undefined],
      expected: [null, 2, undefined],
    },
  ])('sorts $name', ({ keys, orders, expected }) => {
    const list = orders.map((order) => ({ order }));
    // The very same array comes back, since the pipe sorts in place.
    expect(pipe.transform(list, ...keys)).toBe(list);
    // Numeric texts are compared as numbers but stay as they were, like " 2 ". Capitals come
    // before small letters, and null or undefined ties with 2, so nothing moves.
    expect(list.map((item) => item.order)).toEqual(expected);
  });

  it('sorts by the last key first, also by nested ones', () => {
    const list = ['b2', 'a2', 'b1', 'a1'].map(([name, group]) => ({ name, in: { group } }));
    // The group decides: both items of group 1 come before those of group 2, and the name orders
    // each pair.
    pipe.transform(list, 'name', 'in.group');
    expect(list.map((item) => item.name + item.in.group)).toEqual(['a1', 'b1', 'a2', 'b2']);
  });

  it('takes a missing list as it is', () => {
    expect(pipe.transform(null)).toBeNull();
  });
});

// String.fromCharCode keeps the lowest 16 bits: 0xef073 becomes 0xf073, and 65 + 65536 becomes 65.
// A text that is no number turns into NaN, which gives the character of code 0.
it.each([
  ['0xef073', '\uf073'],
  ['65', 'A'],
  [65 + 65536, 'A'],
  ['none', '\0'],
])('fromCharCode reads %s', (code, character) => {
  expect(new FromCharCode().transform(code)).toBe(character);
});

it('keys lists a record in the order of its keys', () => {
  const record = { b: 1, a: 2 };
  expect(new KeysPipe().transform(record)).toEqual([
    { key: 'b', value: 1 },
    { key: 'a', value: 2 },
  ]);
  expect(new KeysPipe().transform(record, 'values')).toEqual([1, 2]);
});
