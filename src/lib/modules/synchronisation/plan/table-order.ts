/*
 * Sorts tables in rounds, each adding those whose related tables are placed or not wanted.
 */
import type { Table, Tables } from '#lib/documents/config-document';

/** The tables, each once, and after those of them that its relations lead to. */
export function getTablesOrder(names: readonly string[], tables: Tables): string[] {
  const wanted = new Set(names);
  const order: string[] = [];
  while (order.length < wanted.size) {
    // Taken once per round, so tables of one round can't count on each other and stay in schema
    // order.
    const placed = new Set(order);
    const next = Object.values(tables).filter(
      (table) =>
        wanted.has(table.name) &&
        !placed.has(table.name) &&
        getRelatedTables(table).every((related) => !wanted.has(related) || placed.has(related)),
    );
    // Without a next table the loop would never end: a name is unknown, or relations form a
    // circle.
    if (next.length === 0) {
      const stuck = [...wanted].filter((name) => !placed.has(name)).join(', ');
      throw new Error(
        `These tables can't be synchronised, since they are missing or relate to each other: ${stuck}`,
      );
    }
    order.push(...next.map(({ name }) => name));
  }
  return order;
}

function getRelatedTables({ fields }: Table): string[] {
  return fields.flatMap(({ type, relation }) =>
    type === 'RELATION' && relation ? [relation.dbName] : [],
  );
}
