/*
 * Rebuilds table descriptions by running migrations one after another over a map of tables, which
 * is changed in place. The type of an enabled migration picks the function that creates the table,
 * or finds it by name and edits its fields. A migration that doesn't fit throws, and the changes
 * made before it stay in the target.
 */
import type {
  Migration,
  MigrationField,
  Migrations,
  Table,
  TableField,
  Tables,
} from '#lib/documents/config-document';

/**
 * Applies the enabled migrations to the target, in their stored order, and returns the target.
 * The known tables keep what no migration says: the unique key of each table.
 */
export function replayMigrations(
  migrations: Migrations,
  target: Tables,
  knownTables: Tables = target,
): Tables {
  // Object.values puts integer-like keys first, in rising order, then the others as inserted: the
  // keys 10, 2 and 'a' run as 2, 10, 'a'.
  for (const migration of Object.values(migrations)) {
    if (!migration.disabled) {
      applyMigration(migration, target, knownTables);
    }
  }
  return target;
}

function applyMigration(migration: Migration, target: Tables, knownTables: Tables): void {
  switch (migration.type) {
    case 'createTable':
      return createTable(migration, target, knownTables);
    case 'addColumn':
      return addColumn(migration, target);
    case 'deleteColumn':
      return deleteColumn(migration, target);
    case 'updateColumn':
      return updateColumn(migration, target);
    // Custom SQL leaves the table descriptions as they are.
    case 'customSQL':
      return;
    default:
      throw new Error(`migration type ${migration.type as unknown as string} not allowed`);
  }
}

export function createTable(migration: Migration, target: Tables, knownTables: Tables): void {
  // A missing name becomes a key too; the database manager removes such tables at the end.
  const name = migration.tableName as string;
  // A table already under this name is replaced. Its unique key is read before the assignment,
  // which matters when knownTables is the target itself. The fields are cloned because addColumn
  // pushes onto this array: shared with the migration, it would grow there, and a second replay
  // would find the column already present.
  target[name] = {
    name,
    fields: structuredClone(fieldsOf(migration)),
    uniqKey: knownTables[name]?.uniqKey,
  };
}

export function addColumn(migration: Migration, target: Tables): void {
  const table = findTable(migration, target, 'error addColumn : ');
  for (const field of fieldsOf(migration)) {
    // Checked against the growing list, so a name given twice in one migration throws as well.
    if (hasField(table.fields, field.name)) {
      throw new Error(
        `error addColumn : column ${field.name} allready exist on ${JSON.stringify(migration.fields)}`,
      );
    }
    table.fields.push(structuredClone(field));
  }
}

export function deleteColumn(migration: Migration, target: Tables): void {
  const table = findTable(migration, target);
  // Names are checked against this copy, so a column listed twice is deleted once and the second
  // pass changes nothing.
  const fieldsBefore = [...table.fields];
  for (const { name } of fieldsOf(migration)) {
    if (!hasField(fieldsBefore, name)) {
      throw new Error(
        `error deleteColumn : column ${name} doesn't exist on ${JSON.stringify(fieldsBefore)}`,
      );
    }
    table.fields = withoutField(table.fields, name);
  }
}

/** A changed column moves to the end of its table. */
export function updateColumn(migration: Migration, target: Tables): void {
  const table = findTable(migration, target);
  const fieldsBefore = [...table.fields];
  // The old name is split off so that it doesn't end up in the table's field.
  for (const { oldName, ...field } of fieldsOf(migration)) {
    if (field.name !== oldName) {
      // The new name must be free at this moment, but the old one need only have existed at the
      // start. With columns a and b, renaming b to c and then a to b gives c, b; in the other
      // order the first step throws, because b is still taken.
      checkRename(field.name, oldName, table.fields, fieldsBefore);
    }
    table.fields = [...withoutField(table.fields, oldName), structuredClone(field)];
  }
}

function checkRename(
  name: string,
  oldName: string | undefined,
  fields: TableField[],
  fieldsBefore: TableField[],
): void {
  if (hasField(fields, name)) {
    throw new Error(
      `error updateColumn : column ${name}  allready exist on ${JSON.stringify(fieldsBefore)}`,
    );
  }
  if (!hasField(fieldsBefore, oldName)) {
    throw new Error(
      `error updateColumn : column ${oldName} doesn't exist on ${JSON.stringify(fieldsBefore)}`,
    );
  }
}

function findTable(migration: Migration, target: Tables, errorPrefix = ''): Table {
  const table = target[migration.tableName as string];
  if (!table) {
    throw new Error(
      `${errorPrefix}table ${migration.tableName} doesn't exist on tables ${JSON.stringify(target)}`,
    );
  }
  return table;
}

/**
 * With no field list, createTable makes a table without columns and the column changes do nothing.
 */
function fieldsOf(migration: Migration): MigrationField[] {
  return migration.fields ?? [];
}

function hasField(fields: TableField[], name: string | undefined): boolean {
  return fields.some((field) => field.name === name);
}

function withoutField(fields: TableField[], name: string | undefined): TableField[] {
  return fields.filter((field) => field.name !== name);
}
