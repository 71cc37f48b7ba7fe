// Reads from the sources which kinds of pieces there are, and what each stores.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import ts from 'typescript';

const modules = join(import.meta.dirname, '../src/lib/modules');

/** A property that pieces of a class store. */
export interface Property {
  name: string;
  type: string;
  defaultValue: string;
  comment: string;
}

export interface PieceClass {
  name: string;
  parent?: string;
  comment: string;
  properties: Property[];
}

/** The classes above a class, the nearest first. */
export function getAncestors(classes: Map<string, PieceClass>, name: string): string[] {
  const parent = classes.get(name)?.parent;
  return parent ? [parent, ...getAncestors(classes, parent)] : [];
}

/** The class of each registry name. */
export function readKinds(): Map<string, string> {
  const registration =
    /name: '(\w+)',\s*className: '\w+',\s*definition: (\w+)|provide(?:Action|ConfigHelper)\(\s*'(\w+)',\s*(\w+)/g;
  const texts = globSync('**/*.module.ts', { cwd: modules }).map((file) =>
    readFileSync(join(modules, file), 'utf8'),
  );
  return new Map(
    texts
      .flatMap((text) => [...text.matchAll(registration)])
      .map(([, element, definition, other, piece]) => [element ?? other, definition ?? piece]),
  );
}

/** All classes of pieces by their names, as the sources declare them. */
export function readClasses(): Map<string, PieceClass> {
  const files = globSync(
    ['**/*.definition.ts', '**/*.action.ts', '**/*-abstract.ts', '**/definitions/*.ts'],
    { cwd: modules, exclude: ['**/*.spec.ts'] },
  );
  const classes = files.flatMap((file) => {
    const text = readFileSync(join(modules, file), 'utf8');
    const source = ts.createSourceFile(file, text, ts.ScriptTarget.Latest, true);
    return source.statements.filter(ts.isClassDeclaration).map(readClass);
  });
  return new Map(classes.map((piece) => [piece.name, piece]));
}

function readClass(piece: ts.ClassDeclaration): PieceClass {
  return {
    name: piece.name?.text ?? '',
    parent: piece.heritageClauses?.[0]?.types[0].expression.getText(),
    comment: readComment(piece),
    properties: piece.members.filter(ts.isPropertyDeclaration).flatMap(readProperty),
  };
}

/** Only decorated properties are stored. */
function readProperty(property: ts.PropertyDeclaration): Property[] {
  const calls = (ts.getDecorators(property) ?? [])
    .map(({ expression }) => expression)
    .filter(ts.isCallExpression);
  const declaration = calls.find(({ expression }) => /Property$/.test(expression.getText()));
  if (!declaration) {
    return [];
  }
  const isPiece = declaration.expression.getText() === 'ConfigPieceProperty';
  const defaultValue = declaration.arguments[isPiece ? 1 : 0]?.getText() ?? '';
  return [
    {
      name: property.name.getText(),
      type: readType(property),
      defaultValue: /^(null|.*=>.*|\w+\.\w+)$/s.test(defaultValue) ? '' : defaultValue,
      comment: readComment(property),
    },
  ];
}

/** A type that the same file names is told in full when it is a choice of texts. */
function readType(property: ts.PropertyDeclaration): string {
  const clean = (node?: ts.TypeNode): string =>
    (node?.getText() ?? '').replace(/\s+/g, ' ').replace(/^\| | \| (null|undefined)/g, '');
  const type = clean(property.type);
  const alias = property
    .getSourceFile()
    .statements.filter(ts.isTypeAliasDeclaration)
    .find(({ name }) => name.text === type);
  return alias ? clean(alias.type) : type;
}

function readComment(node: ts.ClassDeclaration | ts.PropertyDeclaration): string {
  const [comment] = ts.getJSDocCommentsAndTags(node);
  return (ts.getTextOfJSDocComment(comment?.comment) ?? '').replace(/\s+/g, ' ');
}
