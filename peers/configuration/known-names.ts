import type { ProjectConfiguration, Table } from '#lib/documents/config-document';
import { getAncestors, readClasses, readKinds } from '../../scripts/read-kinds.ts';
import type { Property } from '../../scripts/read-kinds.ts';
import { tryMigrations } from './migration-fault.ts';
import type { MigrationFault } from './migration-fault.ts';

/** What pieces of each kind store, by the names of the properties. */
export type Kinds = Map<string, Map<string, Property>>;

/** What the files of a project may name. */
export interface KnownNames {
  kinds: Kinds;
  routes: readonly string[];
  tables: readonly string[];
  /** The columns of the tables of which we know all, in small letters. */
  columns: Map<string, Set<string>>;
  migrationFault?: MigrationFault;
  styles: Set<string>;
  /** The stored names of the listed assets. */
  assets: readonly string[];
  /** The names of the files that players can fetch. */
  files: readonly string[];
  /** All that is called an id anywhere, also in an expression that makes a piece. */
  pieces: Set<string>;
  /** The texts that players replace by others. */
  variables: readonly string[];
  /** Where each id stands, of the files that were looked through already. */
  ids: Map<string, string>;
}

/** What pieces of each kind store, as the sources declare it. */
export function readPropertiesOfKinds(): Kinds {
  const classes = readClasses();
  return new Map(
    [...readKinds()].map(([kind, name]) => {
      const line = [name, ...getAncestors(classes, name)];
      const properties = line.flatMap((each) => classes.get(each)?.properties ?? []);
      // What a class says counts before what its ancestors say.
      return [kind, new Map(properties.reverse().map((property) => [property.name, property]))];
    }),
  );
}

/** Collects the names that a configuration makes. */
export function collectNames(
  configuration: ProjectConfiguration,
): Omit<KnownNames, 'kinds' | 'routes' | 'files'> {
  const { globalConfig, pages, css, assets } = configuration;
  const { databaseManager, globalVariables = [], globalCss } = globalConfig.object;
  const schema = databaseManager?.object ?? {};
  const migrations = Object.values(schema.migrations ?? {});
  const { made, migrationFault } = tryMigrations(schema);
  // A statement of the project's own may add columns.
  const ownStatements = migrations.map(({ customSql }) => customSql).join();
  const sheet = Object.values(globalCss ?? {}).join('\n');
  const ids = JSON.stringify([globalConfig, pages]).matchAll(
    /\bid\b[\\"']*\s*:\s*[\\"'`]+([^\\"'`]+)/g,
  );
  return {
    tables: [
      ...Object.keys(schema.tables ?? {}),
      ...migrations.map(({ tableName = '' }) => tableName),
    ],
    columns: new Map(
      Object.values(migrationFault ? {} : made)
        .filter(({ name }) => !ownStatements.includes(name))
        .map((table) => [table.name, getColumns(table)]),
    ),
    migrationFault,
    styles: new Set([
      ...Object.keys(css ?? {}),
      ...[...sheet.matchAll(/\.([\p{L}_-][\p{L}\p{N}_-]*)/gu)].map(([, name]) => name),
    ]),
    assets: (assets ?? []).map(({ assetName }) => assetName),
    // Some pieces follow all others.
    pieces: new Set(['all', ...[...ids].map(([, id]) => id)]),
    variables: ['%%', ...globalVariables.map(({ searchValue }) => searchValue)].filter(Boolean),
    ids: new Map(),
  };
}

function getColumns({ fields = [] }: Partial<Table>): Set<string> {
  const columns = fields.flatMap(({ name }) => [name, `${name}_localDB`]);
  return new Set(columns.map((column) => column.toLowerCase()));
}
