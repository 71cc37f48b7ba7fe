/*
 * Checks the order that getTablesOrder gives to tables with relations, and that it throws where
 * there is none.
 */
import type { Tables } from '#lib/documents/config-document';
import { getTablesOrder } from './table-order';

/** Tables with relations to others, in the order of the schema. */
function schema(relations: Record<string, string[]>): Tables {
  const tables = Object.entries(relations).map(([name, related]) => {
    const fields = related.map((dbName) => ({
      name: `to_${dbName}`,
      type: 'RELATION' as const,
      relation: { dbName, objectFieldName: '' },
    }));
    return [name, { name, fields }];
  });
  return Object.fromEntries(tables);
}

/**
 * A line needs its order and product, and an order its client.
 */
const shop = schema({ line: ['order', 'product'], order: ['client'], client: [], product: [] });

// In the second case "order" isn't asked for, so line doesn't wait for client, and both keep their
// places in the schema.
it.each([
  {
    names: ['line', 'order', 'client', 'product'],
    order: ['client', 'product', 'order', 'line'],
  },
  { names: ['line', 'client', 'line'], order: ['line', 'client'] },
  { names: [], order: [] },
])('orders $names', ({ names, order }) => {
  expect(getTablesOrder(names, shop)).toEqual(order);
});

it.each([
  { why: 'the schema lacks one', names: ['client', 'gone'], tables: shop },
  { why: 'one relates to itself', names: ['a'], tables: schema({ a: ['a'] }) },
  { why: 'two form a circle', names: ['a', 'b'], tables: schema({ a: ['b'], b: ['a'] }) },
])('refuses tables when $why', ({ names, tables }) => {
  // A text given to toThrow has to be part of the message, which lists the tables that found no
  // place.
  expect(() => getTablesOrder(names, tables)).toThrow(names[names.length - 1]);
});
