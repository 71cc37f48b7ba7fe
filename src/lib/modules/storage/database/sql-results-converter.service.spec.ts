/*
 * Checks that flat select rows become nested documents in place, and that one bad value doesn't
 * stop the rest. Each case starts from a freshly loaded "visit" table, whose fields decide which
 * texts are parsed and which names stay whole.
 */
import { SQLResultsConverterService } from './sql-results-converter.service';
import { createTable, field, loadMigrations } from './testing/test-schema';

describe('SQLResultsConverterService', () => {
  const converter = new SQLResultsConverterService();

  beforeEach(() => {
    loadMigrations(
      createTable(
        '01',
        'visit',
        field('plan', 'JSON'),
        field('photos', 'IMAGE'),
        field('unit__price'),
      ),
    );
  });

  it('converts all that can be converted before it fails for the rest', () => {
    const rows = [
      { xxx_table: 'visit', plan: 'no JSON', photos: '["a"]', client__name: 'Ada' },
      { xxx_table: 'visit', plan: '{"a":9007199254740993}', photos: '', client__name: 'Bob' },
    ];
    expect(() => converter.transformRows(rows)).toThrow(SyntaxError);
    // 9007199254740993 is above 2^53, so a number would lose its last digit; it is kept as text.
    // The empty photos are skipped before parsing.
    expect(rows).toEqual([
      { xxx_table: 'visit', plan: 'no JSON', photos: ['a'], client: { name: 'Ada' } },
      { xxx_table: 'visit', plan: { a: '9007199254740993' }, photos: '', client: { name: 'Bob' } },
    ]);
  });

  it('converts nested documents by their own table', () => {
    const row = {
      xxx_table: 'round',
      visit__xxx_table: 'visit',
      visit__plan: '[1]',
      visit__unit__price: '5',
      visit___rel_zone__name: 'north',
    };
    converter.transformRow(row);
    // Names split at their first "__": "visit___rel_zone__name" gives "_rel_zone__name", which
    // splits again inside the visit. There "unit__price" stays whole, being a field of that table.
    expect(row).toEqual({
      xxx_table: 'round',
      visit: { xxx_table: 'visit', plan: [1], unit__price: '5', _rel_zone: { name: 'north' } },
    });
  });

  it('nests what it can beside a document that has the name of a column', () => {
    const row = { client: 12, client__name: 'Ada', visit__plan: '[1]', visit__xxx_table: 'visit' };
    expect(() => converter.transformRow(row)).toThrow('"client"');
    const visit = { plan: [1], xxx_table: 'visit' };
    expect(row).toEqual({ client: 12, client__name: 'Ada', visit });
  });
});
