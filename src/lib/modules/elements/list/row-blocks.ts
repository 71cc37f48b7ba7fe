import type { ListRow } from '#lib/elements/framework/list-rows-manager.service';

/** Rows of a long list that come to the page together, and leave it together. */
export interface RowBlock {
  rows: ListRow[];
}

/** So many rows can rest on the page without being noticed. */
const MOST_IN_ONE = 1000;
const ROWS_IN_BLOCK = 50;

/** Tells a document's row from the others, whatever was read since. */
export function getRowKey({ document }: ListRow): string {
  return `${document.xxx_table} ${document.xxx_id}`;
}

/**
 * Puts the rows into blocks. Those that were together before are so again: what is added or removed beside them
 * leaves them in their place on the page, and with them a press that is under way.
 */
export function arrangeBlocks(rows: ListRow[], before: readonly RowBlock[]): RowBlock[] {
  if (rows.length === 0) {
    return [];
  }
  // One that grows is not taken apart at once.
  if (rows.length <= MOST_IN_ONE * (before.length === 1 ? 2 : 1)) {
    const [block = { rows }] = before;
    return [Object.assign(block, { rows })];
  }
  const blocksBefore = new Map(
    before.flatMap((block) => block.rows.map((row) => [getRowKey(row), block])),
  );
  const kept = new Set<RowBlock>();
  const blocks: RowBlock[] = [];
  for (const row of rows) {
    const block = blocksBefore.get(getRowKey(row));
    const last = blocks.at(-1);
    const isNext = block && !kept.has(block);
    // One that was there has room for new rows.
    const most = last && kept.has(last) ? 2 * ROWS_IN_BLOCK : ROWS_IN_BLOCK;
    if (last && !isNext && last.rows.length < most) {
      last.rows.push(row);
    } else {
      blocks.push(Object.assign(isNext ? block : {}, { rows: [row] }));
      if (isNext) {
        kept.add(block);
      }
    }
  }
  return blocks;
}
