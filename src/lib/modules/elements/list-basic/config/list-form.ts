/*
 * Lays out the form in which a list is edited: its appearance, its actions and the data it reads.
 * The data come from one table with filters, or from several tables in `multipleTable` that each
 * have filters of their own. Notes warn while editing: one about the key of a table's filter, one
 * about filters that do not count with the chosen number of tables.
 */
import { findFilterKeys, warnOfLocalLink } from '#lib/config-forms/designer/form/filter-keys';
import {
  code,
  formOf,
  group,
  line,
  note,
  panel,
  pieces,
  records,
  slot,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES } from '#lib/config-forms/designer/form/general-items';
import { findTableOf, findTables } from '#lib/config-forms/designer/form/known-names';
import type { ListDefinition } from '#lib/elements/list/list.definition';
import { pressActions } from '#lib/elements/press-action/config/press-actions';
import { SqlPreviewComponent } from './sql-preview.component';

/** The condition of a table in `multipleTable`, which is a plain record. */
interface TableFilter {
  key: string;
  evalKey: string;
  value: string;
  evalValue: string;
  condition: string;
}

/**
 * A plain record like its filters, so new ones come from `createRecord` and not from a definition
 * class.
 */
interface Table {
  databaseNme: string;
  filters: TableFilter[];
}

export const listForm = formOf<ListDefinition>({
  heading: 'List',
  left: [panel('Apparence', [line(code('height', 'height', ON_PHONES), style('style', 'Style'))])],
  below: [
    group('Actions', pressActions),
    group('Données', [
      line(
        code('database', 'database name', { isOwn: true, proposals: findTables }),
        slot(SqlPreviewComponent),
      ),
      pieces('filters', { title: 'Filters', kinds: ['Filter'], addText: 'Ajouter un filtre' }),
      records('multipleTable', {
        title: 'multipleTable',
        addText: 'Ajouter une base de données multiple',
        hasParentBox: true,
        canBeDismissed: true,
        // Builds a new object on each call, so that no two tables share one `filters` array.
        createRecord: (): Table => ({ databaseNme: '', filters: [] }),
        items: [
          code<Table>('databaseNme', 'databaseNme', { isOwn: true, proposals: findTables }),
          records<Table>('filters', {
            title: 'Filters',
            addText: 'Ajouter un filtre',
            createRecord: (): TableFilter => ({
              key: '',
              evalKey: '',
              value: '',
              evalValue: '',
              condition: '',
            }),
            items: [
              line<TableFilter>(
                code('key', 'key', {
                  isOwn: true,
                  // The second argument is the table record around the filter, so the proposed
                  // keys belong to that table and not to the one named in `database`.
                  proposals: (_, table) => findFilterKeys(findTableOf(table)),
                }),
                code('evalKey', 'evalKey', { isOwn: true }),
                code('value', 'value', { isOwn: true }),
                code('evalValue', 'evalValue', { isOwn: true }),
                code('condition', 'condition', { isOwn: true }),
              ),
              note<TableFilter>(({ key }, table) => warnOfLocalLink(findTableOf(table), key), {
                isWarning: true,
              }),
            ],
          }),
        ],
      }),
      note(warnOfUnusedFilters, { isWarning: true }),
      pieces('sort', { title: 'Sort', kinds: ['Sort'], addText: 'Ajouter un tri' }),
    ]),
  ],
});

/** Either the filters of the list count, or those of its tables. */
function warnOfUnusedFilters({ multipleTable, filters }: ListDefinition): string | undefined {
  // With one table the list's filters count, so filters in that table are reported. A table
  // without filters gives no warning, nor does a list without `multipleTable`.
  if (multipleTable?.length === 1 && multipleTable[0].filters?.length) {
    return 'Avec une seule table, seuls les filtres de la liste comptent';
  }
  // With two tables and one filter on the list, the second warning appears. With two tables and no
  // filter on the list the result is undefined, and there is nothing to warn of.
  return multipleTable && multipleTable.length > 1 && filters.length > 0
    ? 'Avec plusieurs tables, seuls leurs propres filtres comptent, pas ceux de la liste'
    : undefined;
}
