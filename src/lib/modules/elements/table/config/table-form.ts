/*
 * Lays out the designer's form for a table: its style on the left, the address and search options
 * on the right, and below them a warning about phones and the list of columns. Each column is a
 * record with a label and the field it reads.
 */
import {
  choice,
  code,
  formOf,
  line,
  note,
  panel,
  records,
  style,
  text,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import type { TableColumn, TableDefinition } from '#lib/elements/table/table.definition';

export const tableForm = formOf<TableDefinition>({
  heading: 'Table',
  left: [panel('Apparence', [style('style', 'Style')])],
  right: [
    panel('Données', [
      code('apiUrl', 'URL'),
      choice('fastSearch', 'Champ recherche', YES_OR_NO),
      choice('filterSearch', 'Filtre', YES_OR_NO),
    ]),
  ],
  below: [
    note(
      "Les téléphones n'ont pas de tables : une page qui en contient une ne s'y ouvre pas. Une liste se montre partout",
      { isWarning: true },
    ),
    records('columns', {
      title: 'Colonnes',
      addText: 'Ajouter une colonne',
      // Makes a new object per call, so two added columns never share their values.
      createRecord: (): TableColumn => ({ label: '', databaseColumn: '' }),
      items: [
        line<TableColumn>(
          text('label', 'label', { isOwn: true }),
          code('databaseColumn', 'databaseColumn', { isOwn: true }),
        ),
      ],
    }),
  ],
});
