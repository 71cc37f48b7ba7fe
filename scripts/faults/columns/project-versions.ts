/*
 * Builds the versions of a project with one table, pairing the migrations of each with the column
 * names that result, so that a run can type into a column and find the text again under a later
 * name.
 */
import type { Migration, MigrationField, Migrations } from '#lib/documents/config-document';

const text = (name: string, oldName?: string): MigrationField => {
  return { name, type: 'TEXT', ...(oldName && { oldName }) };
};
const change = (id: string, type: Migration['type'], ...fields: MigrationField[]): Migration => {
  return { id, type, tableName: 'visit', fields };
};

const create = change(
  '01',
  'createTable',
  { name: 'api_id', type: 'INTEGER' },
  ...['label', 'note', 'state'].map((name) => text(name)),
);
const addFloor = change('02', 'addColumn', text('floor'));
const renameNote = change('03', 'updateColumn', text('remark', 'note'));
/**
 * The newest version therefore has no column for this answer, and the final check of a run passes
 * over what was typed there.
 */
const deleteState = change('04', 'deleteColumn', text('state'));
const renameFloor = change('05', 'updateColumn', text('level', 'floor'));

/** What users fill in, whatever its column is called. */
export type Answer = 'note' | 'state' | 'floor';

/** One version of the project. */
export interface ProjectVersion {
  migrations: Migrations;
  /** What it calls the columns that it has. */
  columns: Partial<Record<Answer, string>>;
}

/**
 * Ids with a leading zero keep the order given here when a run reads them with Object.values. An
 * id such as '10' would count as an integer key and come before '01'.
 */
const version = (columns: ProjectVersion['columns'], ...migrations: Migration[]) => ({
  columns,
  migrations: Object.fromEntries(migrations.map((migration) => [migration.id, migration])),
});

/** The oldest first. */
export const PROJECT_VERSIONS: ProjectVersion[] = [
  version({ note: 'note', state: 'state' }, create),
  version({ note: 'note', state: 'state', floor: 'floor' }, create, addFloor),
  version({ note: 'remark', state: 'state', floor: 'floor' }, create, addFloor, renameNote),
  version(
    { note: 'remark', floor: 'level' },
    ...[create, addFloor, renameNote, deleteState, renameFloor],
  ),
];
