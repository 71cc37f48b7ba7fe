/*
 * Checks that arrangeBlocks loses no row and keeps rows in the blocks they had, as the page relies
 * on block identity.
 */
import type { ListRow } from '#lib/elements/framework/list-rows-manager.service';
import { arrangeBlocks } from './row-blocks';

const rowOf = (id: number) => ({ document: { xxx_table: 'visit', xxx_id: id } }) as ListRow;
const rowsOf = (from: number, length: number) =>
  Array.from({ length }, (_, index) => rowOf(from + index));

const before = rowsOf(0, 2000);

it.each([
  { what: 'nothing', rows: before, moved: 0 },
  { what: 'a row above all others', rows: [rowOf(9999), ...before], moved: 0 },
  { what: 'a row among them', rows: before.toSpliced(70, 0, rowOf(9999)), moved: 0 },
  { what: 'a row that goes', rows: before.toSpliced(70, 1), moved: 0 },
  { what: 'the first row of a block that goes', rows: before.toSpliced(50, 1), moved: 0 },
  { what: 'another order', rows: before.toReversed() },
  { what: 'the same rows twice', rows: [...before, ...before] },
  { what: 'a few hits', rows: before.slice(60, 70) },
  { what: 'no hit', rows: [] },
])('blocks hold all rows in their order, and keep theirs: $what', ({ rows, moved }) => {
  const blocks = arrangeBlocks(before, []);
  // 2000 rows are more than the 1000 that fit in one block, so they are cut by 50: 40 blocks.
  expect(blocks).toHaveLength(40);
  // Keyed by the row objects, which the cases reuse. A row that is new is not found here and never
  // counts as moved.
  const places = new Map(blocks.flatMap((block) => block.rows.map((row) => [row, block])));
  const after = arrangeBlocks(rows, blocks);
  expect(after.flatMap((block) => block.rows)).toEqual(rows);
  expect(new Set(after).size).toBe(after.length);
  expect(Math.max(0, ...after.map((block) => block.rows.length))).toBeLessThanOrEqual(100);
  // Cases without a number may move rows freely.
  if (moved !== undefined) {
    const movedRows = after.flatMap((block) =>
      block.rows.filter((row) => places.has(row) && places.get(row) !== block),
    );
    expect(movedRows).toHaveLength(moved);
  }
});

it('a short list is one block, whatever becomes of it', () => {
  const [block] = arrangeBlocks(rowsOf(0, 900), []);
  expect(arrangeBlocks(rowsOf(5, 1000), [block])).toEqual([{ rows: rowsOf(5, 1000) }]);
  // Equal content is not enough: the block has to be the same object, filled anew.
  expect(arrangeBlocks(rowsOf(5, 1000), [block])[0]).toBe(block);
});
