// Lists the kinds of pieces with their properties in docs/projects.md, as their definitions declare them.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { format, resolveConfig } from 'prettier';
import ts from 'typescript';

const root = join(import.meta.dirname, '..');
const modules = join(root, 'src/lib/modules');
export const page = join(root, 'docs/projects.md');
const mark = '<!-- What follows is written by `npm run docs`. -->';

interface Property {
  name: string;
  type: string;
  defaultValue: string;
  comment: string;
}

interface PieceClass {
  name: string;
  parent?: string;
  comment: string;
  properties: Property[];
}

/** What several kinds have, told once. */
const shared = [
  { name: 'PageBaseDefinition', title: 'Pages' },
  { name: 'ElementDefinitionAbstract', title: 'All elements' },
  { name: 'QuestionDefinitionAbstract', title: 'All questions' },
  { name: 'Action', title: 'All actions' },
];
const groups = [
  { title: 'Blocks', ancestor: 'BlockDefinitionAbstract' },
  { title: 'Questions', ancestor: 'QuestionDefinitionAbstract' },
  { title: 'Actions', ancestor: 'Action' },
  { title: 'Parts of elements and actions', ancestor: 'ConfigHelper' },
];

/** The page as it should be: its written part, then the kinds. */
export async function describeKinds(): Promise<string> {
  const [written] = readFileSync(page, 'utf8').split(mark);
  const classes = readClasses();
  const kinds = readKinds();
  const parts = [
    ...shared.map(({ name, title }) => {
      const piece = classes.get(name) as PieceClass;
      return `### ${title}\n\n${toTable(piece.properties)}`;
    }),
    ...groups.map(({ title, ancestor }) => {
      const entries = [...kinds]
        .filter(([, name]) => getAncestors(classes, name).includes(ancestor))
        .sort(([one], [other]) => one.localeCompare(other))
        .map(([kind, name]) => describeKind(classes, kind, name));
      return `### ${title}\n\n${entries.join('\n\n')}`;
    }),
  ];
  const text = `${written}${mark}\n\n## Kinds\n\n${parts.join('\n\n')}\n`;
  return format(text, { ...(await resolveConfig(page)), parser: 'markdown' });
}

function describeKind(classes: Map<string, PieceClass>, kind: string, name: string): string {
  const told = ['ConfigPiece', ...shared.map((entry) => entry.name)];
  const line = [name, ...getAncestors(classes, name)].filter((each) => !told.includes(each));
  const properties = line.reverse().flatMap((each) => classes.get(each)?.properties ?? []);
  return `#### ${kind}\n\n${classes.get(name)?.comment ?? ''}\n\n${toTable(properties)}`;
}

function toTable(properties: Property[]): string {
  if (properties.length === 0) {
    return '';
  }
  // The last declaration of a property holds.
  const rows = [...new Map(properties.map((property) => [property.name, property])).values()].map(
    ({ name, type, defaultValue, comment }) =>
      `| \`${name}\` | ${toCode(type)} | ${toCode(defaultValue)} | ${comment} |`,
  );
  return ['| property | value | default | |', '| --- | --- | --- | --- |', ...rows].join('\n');
}

function toCode(text: string): string {
  return text && `\`${text.replaceAll('|', '\\|')}\``;
}

function getAncestors(classes: Map<string, PieceClass>, name: string): string[] {
  const parent = classes.get(name)?.parent;
  return parent ? [parent, ...getAncestors(classes, parent)] : [];
}

/** The class of each registry name. */
function readKinds(): Map<string, string> {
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

function readClasses(): Map<string, PieceClass> {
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

if (process.argv[1] === import.meta.filename) {
  writeFileSync(page, await describeKinds());
}
