import ts from 'typescript';
import type { TableFieldType } from '#lib/documents/config-document';
import { getAncestors, readClasses, readKinds } from '../../scripts/read-kinds.ts';

/** A JSON file of a project. */
export interface JsonFile {
  name: string;
  text: string;
}

/** What the files of a project may name. */
export interface KnownNames {
  /** What pieces of each kind store. */
  properties: Map<string, Set<string>>;
  routes: readonly string[];
  tables: readonly string[];
  /** Where each id stands, of the files that were looked through already. */
  ids: Map<string, string>;
}

type Members = Map<string, ts.Expression>;

/** These stand in the settings alone, and no registry has them. */
const SETTINGS = [
  'ProjectGlobalConfig',
  'DatabaseManager',
  'TransitionManager',
  'ApiHeader',
  'CognitoIdentity',
];

/** The actions that open the page in their `route`. */
const OPENING = ['Link', 'OpenModal', 'OpenDrawer'];

/** The properties that name a table, in pieces of any kind and in relations. */
const TABLE_PROPERTIES = ['database', 'databaseName', 'databaseNme', 'dbName'];

const COLUMN_TYPES: Record<TableFieldType, true> = {
  RELATION: true,
  INTEGER: true,
  NUMERIC: true,
  REAL: true,
  'VARCHAR(60)': true,
  'VARCHAR(255)': true,
  TEXT: true,
  BOOLEAN: true,
  IMAGE: true,
  VIDEO: true,
  JSON: true,
};

/** What pieces of each kind store, as the sources declare it. */
export function readPropertiesOfKinds(): KnownNames['properties'] {
  const classes = readClasses();
  return new Map(
    [...readKinds()].map(([kind, name]) => {
      const line = [name, ...getAncestors(classes, name)];
      const properties = line.flatMap((each) => classes.get(each)?.properties ?? []);
      return [kind, new Set(properties.map((property) => property.name))];
    }),
  );
}

/** Finds what a player would pass over in silence, each fault with its file and line. */
export function findFaults(file: JsonFile, names: KnownNames): string[] {
  return new FileCheck(file, names).faults;
}

class FileCheck {
  readonly faults: string[] = [];
  private readonly source: ts.JsonSourceFile;
  private readonly names: KnownNames;

  constructor({ name, text }: JsonFile, names: KnownNames) {
    this.source = ts.parseJsonText(name, text);
    this.names = names;
    if (name.endsWith('/css.json')) {
      this.checkStyles(this.source.statements[0].expression);
    } else {
      this.check(this.source);
    }
  }

  private checkStyles(classes: ts.Expression): void {
    for (const [name, style] of readMembers(classes)) {
      const properties = readMembers(style).get('properties');
      if (!properties || !ts.isObjectLiteralExpression(properties)) {
        this.tell(style, `the style class "${name}" has no properties`);
      }
    }
  }

  private check(node: ts.Node): void {
    if (ts.isObjectLiteralExpression(node)) {
      const members = readMembers(node);
      const { class: kind, object, fields, routes } = Object.fromEntries(members);
      if (kind && object) {
        this.checkPiece(kind, readMembers(object));
      }
      if (fields && ts.isArrayLiteralExpression(fields)) {
        fields.elements.forEach((field) => this.checkColumn(readMembers(field).get('type')));
      }
      if (routes && ts.isArrayLiteralExpression(routes)) {
        routes.elements.forEach((route) => this.checkName(route, 'page', this.names.routes));
      }
      TABLE_PROPERTIES.forEach((property) =>
        this.checkName(members.get(property), 'table', this.names.tables),
      );
    }
    ts.forEachChild(node, (child) => this.check(child));
  }

  private checkPiece(kindNode: ts.Expression, members: Members): void {
    const kind = readText(kindNode) ?? '';
    const properties = this.names.properties.get(kind);
    if (!properties) {
      if (!SETTINGS.includes(kind)) {
        this.tell(kindNode, `there is no kind "${kind}"`);
      }
      return;
    }
    for (const [property, value] of members) {
      if (!properties.has(property)) {
        this.tell(value, `${kind} has no property "${property}"`);
      }
    }
    this.checkId(members.get('id'));
    if (OPENING.includes(kind)) {
      this.checkName(members.get('route'), 'page', this.names.routes);
    }
    if (kind === 'SyncTable') {
      this.checkName(members.get('name'), 'table', this.names.tables);
    }
  }

  private checkId(node: ts.Expression | undefined): void {
    const id = readText(node);
    if (!node || !id) {
      return;
    }
    const place = this.names.ids.get(id);
    if (place) {
      this.tell(node, `the id "${id}" stands in ${place}, too`);
    } else {
      this.names.ids.set(id, this.getPlace(node));
    }
  }

  private checkName(node: ts.Expression | undefined, what: string, known: readonly string[]): void {
    const name = readText(node);
    // A global variable stands between such signs.
    if (node && name && !name.includes('%%') && !known.includes(name)) {
      this.tell(node, `there is no ${what} "${name}"`);
    }
  }

  private checkColumn(node: ts.Expression | undefined): void {
    const type = readText(node);
    if (node && type !== undefined && !Object.hasOwn(COLUMN_TYPES, type)) {
      this.tell(node, `there is no column type "${type}"`);
    }
  }

  private tell(node: ts.Node, fault: string): void {
    this.faults.push(`${this.getPlace(node)}: ${fault}`);
  }

  private getPlace(node: ts.Node): string {
    const { line } = this.source.getLineAndCharacterOfPosition(node.getStart(this.source));
    return `${this.source.fileName}, line ${line + 1}`;
  }
}

function readText(node: ts.Expression | undefined): string | undefined {
  return node && ts.isStringLiteral(node) ? node.text : undefined;
}

/** Empty for what is no object. */
function readMembers(node: ts.Expression): Members {
  const properties = ts.isObjectLiteralExpression(node) ? [...node.properties] : [];
  return new Map(
    properties
      .filter((property) => ts.isPropertyAssignment(property))
      .map(({ name, initializer }) => [(name as ts.StringLiteral).text, initializer]),
  );
}
