/*
 * Looks through one JSON file of a project and lists the names and values in it that lead nowhere,
 * each with its line. The text is parsed as a TypeScript syntax tree, because the nodes keep the
 * positions that plain parsed JSON would lose. The second part of the path decides between a short
 * check for styles, assets or documents and a walk through the whole tree. Most checks end in a
 * lookup among the known names, which the caller collects first. The ids found are written back to
 * those names, so files checked with the same names also notice each other's ids.
 */
import ts from 'typescript';
import { findRepeated, readItems, readMembers, readPiece, readText } from './json-nodes.ts';
import type { Members } from './json-nodes.ts';
import type { KnownNames } from './known-names.ts';
import { RECORD_TYPES } from './record-types.ts';
import { findExpressionFault, findValueFaults } from './value-faults.ts';

/** A JSON file of a project. */
export interface JsonFile {
  /** Its path, which begins with the code of the project. */
  name: string;
  text: string;
}

/** These stand in the settings alone, and no registry has them. */
const SETTINGS = [
  'ProjectGlobalConfig',
  'DatabaseManager',
  'TransitionManager',
  'ApiHeader',
  'CognitoIdentity',
];

/** The actions that open the page in their `route`, unless they do something else by their `type`. */
const OPENING = ['Link', 'OpenModal', 'OpenDrawer'];

/** The properties that name a table, in pieces of any kind and in relations. */
const TABLE_PROPERTIES = ['database', 'databaseName', 'databaseNme', 'dbName'];

/**
 * The properties that name a piece by its id. Where a choice beside them decides whether they count, what is left of
 * another choice is no fault.
 */
const REFERENCES: Record<string, { choice: string; value: RegExp } | null> = {
  actionId: { choice: 'type', value: /^resultWithId/ },
  formId: { choice: 'dataType', value: /^ForceFormFieldValue$/ },
  listId: { choice: 'dataType', value: /^ReloadList$/ },
  listenToSynchroId: null,
  reloadFormId: null,
  useSpecificFormId: null,
};

/** Finds what a player would pass over in silence, each fault with its file and line. */
export function findFaults(file: JsonFile, names: KnownNames): string[] {
  // A checker serves a single file, but `names` has to be the same object for all files of a
  // project, or ids repeated across files go unnoticed.
  const check = new FileCheck(file, names);
  check.checkFile();
  return check.faults;
}

class FileCheck {
  readonly faults: string[] = [];
  private readonly source: ts.JsonSourceFile;
  private readonly names: KnownNames;

  constructor({ name, text }: JsonFile, names: KnownNames) {
    this.source = ts.parseJsonText(name, text);
    this.names = names;
  }

  checkFile(): void {
    const [{ expression }] = this.source.statements;
    // For "garden/css.json" this is "css.json". For a deeper path such as "garden/pages/home.json"
    // it is "pages", which takes the default case.
    const [, file] = this.source.fileName.split('/');
    switch (file) {
      case 'css.json':
        return this.checkStyles(expression);
      case 'assets.json':
        return this.checkAssets(expression);
      case 'documents.json':
        return this.checkDocuments(expression);
      default:
        return this.check(this.source);
    }
  }

  private checkStyles(classes: ts.Expression): void {
    for (const [name, style] of readMembers(classes)) {
      const properties = readMembers(style).get('properties');
      // An empty object passes; only a missing `properties` or one that is no object is told.
      if (!properties || !ts.isObjectLiteralExpression(properties)) {
        this.tell(style, `the style class "${name}" has no properties`);
      }
    }
  }

  private checkAssets(assets: ts.Expression): void {
    for (const asset of readItems(assets)) {
      this.checkName(readMembers(asset).get('assetName'), 'file', this.names.files);
    }
  }

  private checkDocuments(documents: ts.Expression): void {
    for (const [table, rows] of readMembers(documents)) {
      if (!this.names.tables.includes(table)) {
        this.tell(rows, `there is no table "${table}"`);
      }
    }
  }

  /**
   * Visits every node, since pieces can stand at any depth. The checks apply to objects by the
   * members they have, whether or not they are pieces.
   */
  private check(node: ts.Node): void {
    if (ts.isObjectLiteralExpression(node)) {
      const members = readMembers(node);
      const { class: kind, object, routes } = Object.fromEntries(members);
      // The map of members has only the last of several equal names, so repeated ones must be
      // sought in the node itself.
      findRepeated(node).forEach(({ name }) =>
        this.tell(
          name,
          `${name.getText(this.source)} stands there twice, and only the last one counts`,
        ),
      );
      // A piece is an object with `class` and `object`: the first names its kind, the second holds
      // its stored values.
      if (kind && object) {
        this.checkPiece(readText(kind) ?? '', kind, readMembers(object));
      }
      for (const [list, { what, types }] of Object.entries(RECORD_TYPES)) {
        readItems(members.get(list)).forEach((record) =>
          this.checkName(readMembers(record).get('type'), what, types),
        );
      }
      if (readText(members.get('type')) === 'evalElement') {
        this.checkExpression(members.get('value'));
      }
      readItems(routes).forEach((route) => this.checkName(route, 'page', this.names.routes));
      TABLE_PROPERTIES.forEach((property) =>
        this.checkName(members.get(property), 'table', this.names.tables),
      );
    }
    // The values of a piece are visited again here as an object of their own. That is when its
    // table properties and the records in its lists are checked.
    ts.forEachChild(node, (child) => this.check(child));
  }

  private checkPiece(kind: string, node: ts.Expression, members: Members): void {
    const properties = this.names.kinds.get(kind);
    if (!properties) {
      if (!SETTINGS.includes(kind)) {
        this.tell(node, `there is no kind "${kind}"`);
      }
      this.checkSettings(kind, members);
      return;
    }
    for (const [name, value] of members) {
      const property = properties.get(name);
      if (property) {
        // A value that is no string, or that holds a global variable, is passed on as an empty
        // text.
        findValueFaults(kind, property, this.readName(value) ?? '', this.names.styles).forEach(
          (fault) => this.tell(value, fault),
        );
      } else {
        this.tell(value, `${kind} has no property "${name}"`);
      }
    }
    this.checkId(members.get('id'));
    this.checkReferences(members);
    this.checkColumns(members);
    // Without a `type` the action counts as opening a page, and "Page" counts like "page". With
    // another type the route is not looked up.
    if (OPENING.includes(kind) && /^page$/i.test(readText(members.get('type')) ?? 'page')) {
      this.checkName(members.get('route'), 'page', this.names.routes);
    }
    if (kind === 'SyncTable') {
      this.checkName(members.get('name'), 'table', this.names.tables);
    }
    // A picture without a `type` counts as one that shows an asset.
    if (kind === 'Picture' && (readText(members.get('type')) ?? 'asset') === 'asset') {
      this.checkName(members.get('asset'), 'asset', this.names.assets);
    }
  }

  private checkSettings(kind: string, members: Members): void {
    const { migrationFault, routes } = this.names;
    if (kind === 'DatabaseManager' && migrationFault) {
      const { key, fault } = migrationFault;
      const migration = readMembers(members.get('migrations')).get(key);
      // If the migration has no node in this file, the fault is placed at the file's start.
      this.tell(migration ?? this.source, `no device can make this migration: ${fault}`);
    }
    // Only the literal `true` keeps `launchPage` from being looked up as a route; a missing member
    // or the text "true" does not.
    if (members.get('launchPageEvalute')?.kind !== ts.SyntaxKind.TrueKeyword) {
      this.checkName(members.get('launchPage'), 'page', routes);
    }
    this.checkExpression(members.get('loginTest'));
  }

  private checkExpression(node: ts.Expression | undefined): void {
    const fault = findExpressionFault(this.readName(node) ?? '');
    if (node && fault) {
      this.tell(node, fault);
    }
  }

  private checkReferences(members: Members): void {
    for (const [name, condition] of Object.entries(REFERENCES)) {
      // A null condition ends the optional chain, and `?? true` makes the reference count.
      // Otherwise the choice decides: a `formId` beside the `dataType` "ReloadList" is passed
      // over, while a `listId` there is checked.
      const counts = condition?.value.test(readText(members.get(condition.choice)) ?? '') ?? true;
      if (counts) {
        this.checkName(members.get(name), 'piece with the id', this.names.pieces);
      }
    }
  }

  /** By what a piece sorts and filters the rows of its table. */
  private checkColumns(members: Members): void {
    const table = readText(members.get('database')) ?? '';
    const columns = this.names.columns.get(table);
    // Tables without a known list of columns are passed over, as are pieces that list several
    // tables.
    if (!columns || readItems(members.get('multipleTable')).length > 0) {
      return;
    }
    for (const item of [members.get('sort'), members.get('filters')].flatMap(readItems)) {
      const { key, evalKey, evalKeyWithoutDocument } = Object.fromEntries(readPiece(item));
      const name = this.readName(key)?.toLowerCase();
      // Only plain names are compared: "room.name" has a dot and is skipped, as are names with two
      // underscores in a row. "Room" is compared as "room", because the known columns are in small
      // letters.
      const isOwn = name && !/\W|__|^xxx_/.test(name);
      if (isOwn && !readText(evalKey) && !readText(evalKeyWithoutDocument) && !columns.has(name)) {
        this.tell(key, `the table "${table}" has no column "${readText(key)}"`);
      }
    }
  }

  private checkId(node: ts.Expression | undefined): void {
    const id = readText(node);
    if (!node || !id) {
      return;
    }
    // The first place stays in the map, so a third piece with the same id is also told of the
    // first. Checking a file twice with the same names would report its own ids.
    const place = this.names.ids.get(id);
    if (place) {
      this.tell(node, `the id "${id}" stands in ${place}, too`);
    } else {
      this.names.ids.set(id, this.getPlace(node));
    }
  }

  /**
   * Passes over what is missing, empty, no string or changed by a global variable. The comparison
   * is exact, capitals included.
   */
  private checkName(node: ts.Expression | undefined, what: string, known: Iterable<string>): void {
    const name = this.readName(node);
    if (node && name && ![...known].includes(name)) {
      this.tell(node, `there is no ${what} "${name}"`);
    }
  }

  /** Nothing for a text of which global variables make another one. */
  private readName(node: ts.Expression | undefined): string | undefined {
    // One variable anywhere in the text is enough: "%%ROOM%%" contains "%%" and gives undefined.
    const text = readText(node);
    return this.names.variables.some((variable) => text?.includes(variable)) ? undefined : text;
  }

  private tell(node: ts.Node, fault: string): void {
    this.faults.push(`${this.getPlace(node)}: ${fault}`);
  }

  private getPlace(node: ts.Node): string {
    // The tree is parsed without links to parents, so a node can't find its file and needs the
    // source passed in. `getStart` skips the blanks before the node, which could otherwise put it
    // on an earlier line.
    const { line } = this.source.getLineAndCharacterOfPosition(node.getStart(this.source));
    // TypeScript counts lines from 0, editors from 1.
    return `${this.source.fileName}, line ${line + 1}`;
  }
}
