import type { Migrations, Table, TableField, Tables } from '#lib/documents/config-document';
import type { BackEndDocument } from './documents.ts';

/** A field with what it was called before. Devices whose configuration is older still call it so. */
interface RenamedField extends TableField {
  formerNames?: string[];
}

/** All names of a field, the newest first. */
export function getNames({ name, formerNames = [] }: RenamedField): string[] {
  return [name, ...formerNames];
}

/** Notes the former names of fields. */
export function noteFormerNames(tables: Tables, migrations: Migrations): void {
  const formerNames = new Map<string, string[]>();
  for (const { type, tableName, fields = [], disabled } of Object.values(migrations)) {
    for (const { name, oldName } of disabled ? [] : fields) {
      const before = type === 'updateColumn' ? formerNames.get(`${tableName}.${oldName}`) : [];
      const renamed = type === 'updateColumn' && oldName && oldName !== name ? [oldName] : [];
      formerNames.set(`${tableName}.${name}`, [...renamed, ...(before ?? [])]);
    }
  }
  for (const table of Object.values(tables)) {
    for (const field of table.fields as RenamedField[]) {
      field.formerNames = formerNames.get(`${table.name}.${field.name}`) ?? [];
    }
  }
}

/**
 * The fields of a table for two versions of a project. What one version has renamed is one field, and nobody loses a
 * field that only the other version has. No former name is one that another field has by now.
 */
export function joinFields(known: RenamedField[], wanted: RenamedField[]): TableField[] {
  const find = (fields: RenamedField[], name: string) => fields.find((each) => each.name === name);
  const others = known.filter(({ name }) => !find(wanted, name));
  const fields = wanted.filter(
    ({ name }) => !others.some(({ formerNames = [] }) => formerNames.includes(name)),
  );
  const joined = [...fields, ...others];
  return joined.map((field) => {
    const names = [field, find(known, field.name)].flatMap((each) => each?.formerNames ?? []);
    return { ...field, formerNames: [...new Set(names)].filter((name) => !find(joined, name)) };
  });
}

/** Adds to documents what they say under former names. */
export function showFormerNames(
  { fields }: Table,
  documents: BackEndDocument[],
): BackEndDocument[] {
  const names = fields.flatMap(({ name, formerNames = [] }: RenamedField) =>
    formerNames.map((former) => [former, name]),
  );
  return names.length === 0
    ? documents
    : documents.map((document) => ({
        ...document,
        ...Object.fromEntries(names.map(([former, name]) => [former, document[name]])),
      }));
}
