// Lists the kinds of pieces with their properties in docs/projects.md, as their definitions declare them.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { format, resolveConfig } from 'prettier';
import { getAncestors, readClasses, readKinds } from './read-kinds.ts';
import type { PieceClass, Property } from './read-kinds.ts';

const root = join(import.meta.dirname, '..');
export const page = join(root, 'docs/projects.md');
/**
 * Parts the page in two: the text before it is kept, all that follows is made anew.
 */
const mark = '<!-- What follows is written by `npm run docs`. -->';

/** What several kinds have, told once. */
const shared = [
  { name: 'PageBaseDefinition', title: 'Pages' },
  { name: 'ElementDefinitionAbstract', title: 'All elements' },
  { name: 'QuestionDefinitionAbstract', title: 'All questions' },
  { name: 'Action', title: 'All actions' },
];
/**
 * A kind is listed under each of these ancestors that it has; one with none of them appears in no
 * group.
 */
const groups = [
  { title: 'Blocks', ancestor: 'BlockDefinitionAbstract' },
  { title: 'Questions', ancestor: 'QuestionDefinitionAbstract' },
  { title: 'Actions', ancestor: 'Action' },
  { title: 'Parts of elements and actions', ancestor: 'ConfigHelper' },
];

/** The page as it should be: its written part, then the kinds. */
export async function describeKinds(): Promise<string> {
  // Takes only what stands before the first mark, so the list of an earlier run isn't carried
  // along.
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
  // Formatted with the settings that hold for the page itself, so that running prettier over it
  // leaves it equal to this text.
  return format(text, { ...(await resolveConfig(page)), parser: 'markdown' });
}

function describeKind(classes: Map<string, PieceClass>, kind: string, name: string): string {
  const told = ['ConfigPiece', ...shared.map((entry) => entry.name)];
  const line = [name, ...getAncestors(classes, name)].filter((each) => !told.includes(each));
  // Reversing puts the class itself last, so in toTable its own declaration wins over an inherited
  // one.
  const properties = line.reverse().flatMap((each) => classes.get(each)?.properties ?? []);
  return `#### ${kind}\n\n${classes.get(name)?.comment ?? ''}\n\n${toTable(properties)}`;
}

/**
 * A property declared twice gets one row, at the place of the first and with the content of the
 * last: an inherited default of 1 and an own default of 2 show 2.
 */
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

/**
 * An empty text stays empty instead of becoming a pair of backticks. A bar is escaped, since it
 * would end the table cell even within code.
 */
function toCode(text: string): string {
  return text && `\`${text.replaceAll('|', '\\|')}\``;
}

// An import writes nothing; otherwise the test would compare a page that was just written again.
if (process.argv[1] === import.meta.filename) {
  writeFileSync(page, await describeKinds());
}
