/*
 * Checks the filter keys that a table offers and the warning about local links, on a table with
 * one plain column and one relation.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { useConfiguration } from '#lib/config-management/online/tree/testing/test-configuration';
import type { TableField } from '#lib/documents/config-document';
import { findFilterKeys, warnOfLocalLink } from './filter-keys';

beforeEach(() => {
  useConfiguration([]);
  const fields: TableField[] = [
    { name: 'work', type: 'TEXT' },
    { name: 'broken', type: 'RELATION', relation: { dbName: 'machine', objectFieldName: 'it' } },
  ];
  const object = { tables: { repair: { name: 'repair', fields } } };
  StaticConfig.globalConfigRaw.object.databaseManager = { class: 'DatabaseManager', object };
});

it('offers the key by which the repairs of a machine are found before and after a synchronisation', () => {
  // A relation gives two keys, first the one through the related row's id and then its own name; a
  // plain column gives one.
  expect(findFilterKeys('repair')).toEqual(['work', 'machineXbroken.xxx_id', 'broken']);
  expect(findFilterKeys(undefined)).toEqual([]);
});

// Only the local link of a relation warns: "work" is no relation, and "broken" is the column
// itself.
it.each([
  { key: 'broken_localDB', warning: expect.stringContaining('« machineXbroken.xxx_id »') },
  { key: 'work_localDB', warning: undefined },
  { key: 'broken', warning: undefined },
])('warns of a filter by "$key": $warning', ({ key, warning }) => {
  expect(warnOfLocalLink('repair', key)).toEqual(warning);
});
