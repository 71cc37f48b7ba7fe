/*
 * Describes as data the form fields of a migration, of its columns and of a table's unique key.
 * `shownWhen` decides from the current values which fields appear, and `afterChange` tidies or
 * completes a record once a value was entered. The tables that a relation can point to are
 * gathered from the edited settings when they are asked for. The list of types serves both the
 * choice in a column and the label of a stored type.
 */
import {
  choice,
  code,
  inner,
  itemsOf,
  line,
  lines,
  note,
  records,
} from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_KEY } from '#lib/config-management/online/tree/keyless-tables';
import type {
  Migration,
  MigrationField,
  Table,
  TableField,
  TableFieldType,
} from '#lib/documents/config-document';

/**
 * Each pair holds the text that is shown and the type that is stored. A text can be reworded
 * freely, whereas columns stored with a type that is changed here would lose their label.
 */
const FIELD_TYPES: readonly (readonly [string, TableFieldType])[] = [
  ['Relation', 'RELATION'],
  ['Entier', 'INTEGER'],
  ['Numéric', 'NUMERIC'],
  ['Réel', 'REAL'],
  ['Chaine courte (0 - 60)', 'VARCHAR(60)'],
  ['Chaine longue (60 - 250)', 'VARCHAR(255)'],
  ['Text long', 'TEXT'],
  ['Boolean', 'BOOLEAN'],
  ['Image', 'IMAGE'],
  ['Vidéeo', 'VIDEO'],
  ['json', 'JSON'],
];

const own = { isOwn: true };
const isRelation = ({ type }: TableField) => type === 'RELATION';
const isCustom = ({ type }: Migration) => type === 'customSQL';

/**
 * A function, so that each column gets a relation object of its own. With a shared one, choosing a
 * table for one column would change the others too. The form also compares with this type to tell
 * whether a column named like the default key still has its first type.
 */
export const createField = (): MigrationField => ({
  name: '',
  type: 'VARCHAR(60)',
  relation: { dbName: '', objectFieldName: '' },
});

/** One column, in the migration that makes or changes it. */
const fieldItems = itemsOf<MigrationField>([
  line(
    code('oldName', 'Ancien nom', {
      isOwn: true,
      // The second argument is the record that holds the column. Its type is not known here, hence
      // the cast.
      shownWhen: (_field, migration) => (migration as Migration).type === 'updateColumn',
    }),
    code('name', 'Nom', {
      isOwn: true,
      // Blanks would become part of the column's name: ' visit ' is kept as 'visit'.
      afterChange: (field) => (field.name = field.name.trim()),
    }),
    choice('type', 'Type de données', FIELD_TYPES, {
      isOwn: true,
      // Columns that were written by hand have none.
      afterChange: (field) => (field.relation ??= createField().relation),
    }),
    inner(
      'relation',
      itemsOf<NonNullable<TableField['relation']>>([
        choice('dbName', 'Base de donnée liée', getTableChoices, own),
        code('objectFieldName', "Champ de l'object", own),
      ]),
      { shownWhen: (field) => isRelation(field) && field.relation },
    ),
  ),
  note(
    ({ name, type, relation }) =>
      type === 'RELATION' && name && relation?.objectFieldName === name
        ? `« ${name} » est déjà la colonne : donnez un autre nom à l'objet`
        : undefined,
    { isWarning: true },
  ),
  // Relations hold the key as a number.
  note(
    ({ name, type }) =>
      name === DEFAULT_KEY && type !== 'INTEGER'
        ? 'Un formulaire ne peut lier ces documents que par un nombre : choisissez « Entier »'
        : undefined,
    { isWarning: true },
  ),
]);

/**
 * One form for all types of migration: customSQL shows the warning and the statement, the others
 * show the table and its columns. Fields that do not suit the chosen type are hidden, but nothing
 * here clears what was entered in them.
 */
export const migrationItems = itemsOf<Migration>([
  line(
    choice(
      'type',
      'Type de migration',
      [
        ['Création de table', 'createTable'],
        ['Ajout de colonne', 'addColumn'],
        ['Supression de colonne', 'deleteColumn'],
        ['Modification de colonne', 'updateColumn'],
        ['Requête SQL', 'customSQL'],
      ],
      own,
    ),
    code('tableName', 'Table impactée', {
      isOwn: true,
      // Also shown while no type is chosen yet, since null is not customSQL.
      shownWhen: (migration) => !isCustom(migration),
    }),
    choice(
      'disabled',
      'Désactivé',
      [
        ['Non', false],
        ['Oui', true],
      ],
      own,
    ),
  ),
  note(
    'Attention, ne pas faire de requête de structure (uniquement des requête sur les données), sinon les tables calculées ne seront plus cohérente avec les tables issues des migrations\n' +
      'Pour forcer la réactualisation, mettre xxx_last_update à 1 (UPDATE table SET xxx_last_update = 1)',
    { shownWhen: isCustom },
  ),
  lines('customSql', 'SQL', { isOwn: true, placeholder: 'requête SQL', shownWhen: isCustom }),
  records('fields', {
    addText: 'Ajouter un champ',
    createRecord: createField,
    items: fieldItems,
    // The columns follow the same condition as the table, so both appear and vanish together.
    shownWhen: (migration) => !isCustom(migration),
  }),
]);

export const uniqKeyItem = itemsOf<Pick<Table, 'uniqKey'>>([
  code('uniqKey', 'Clé unique', {
    isOwn: true,
    // An emptied field would otherwise leave an empty text as the name of the key, where null
    // stands for the default one.
    afterChange: (table) => {
      if (table.uniqKey === '') {
        table.uniqKey = null;
      }
    },
    placeholder: DEFAULT_KEY,
    help: 'Clée unique coté back (API). Par défaut "api_id"',
  }),
]);

/**
 * Looks the label up by the stored type: 'INTEGER' gives 'Entier'. A type that is not in the list,
 * such as 'VARCHAR(20)', is returned as it is.
 */
export function labelOfType(type: TableFieldType): string {
  return FIELD_TYPES.find(([, stored]) => stored === type)?.[0] ?? type;
}

/** Also the tables of migrations that are still to be saved: two that belong together are made at once. */
function getTableChoices(): readonly Choice[] {
  // Read at each call, as the edited settings are replaced when they are taken back and migrations
  // change while the form is open.
  const { tables, migrations } = StaticConfig.globalConfigEdited.databaseManager;
  // A disabled migration adds no table here, though its name is still offered if `tables` has it.
  const created = Object.values(migrations)
    .filter(({ type, disabled }) => type === 'createTable' && !disabled)
    .map(({ tableName }) => tableName ?? '');
  // A table is often both known and created by a migration, and the set keeps it once: `visit` in
  // the tables with migrations for `visit` and `place` gives `visit`, `place`. The filter drops a
  // new migration whose table has no name yet.
  const names = new Set([...Object.keys(tables), ...created].filter(Boolean));
  return [...names].map((name) => [name, name]);
}
