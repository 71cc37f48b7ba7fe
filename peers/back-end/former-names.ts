import type { Migrations, Table, TableField, Tables } from '#lib/documents/config-document';
import type { BackEndDocument } from './project-tables.ts';

/** A field with what it was called before. Devices whose configuration is older still call it so. */
interface RenamedField extends TableField {
  formerNames?: string[];
}

/** Notes the former names of fields, but those that other fields have by now. */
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
    const taken = table.fields.map(({ name }) => name);
    for (const field of table.fields as RenamedField[]) {
      const names = formerNames.get(`${table.name}.${field.name}`) ?? [];
      field.formerNames = names.filter((name) => !taken.includes(name));
    }
  }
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

/** What the sender of these names calls a field. */
export function findSentName(
  { name, formerNames = [] }: RenamedField,
  sent: ReadonlySet<string>,
): string {
  return [name, ...formerNames].find((each) => sent.has(each)) ?? name;
}
