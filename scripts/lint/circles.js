import { readFileSync, readdirSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';

const ROOT = join(import.meta.dirname, '../..');
const LIBRARY = join(ROOT, 'src/lib/modules');
const FOLDERS = [LIBRARY, join(ROOT, 'peers'), join(ROOT, 'scripts')];
const IMPORTS = /^(?:import|export)\b[^;]*?\bfrom '([^']+)'/gm;

/** The imports of each file, read once for a whole run. */
let graph;

/** @type {import('eslint').Rule.RuleModule} */
export const circlesRule = {
  meta: {
    type: 'problem',
    schema: [],
    messages: {
      circle:
        'This import closes a circle of files: {{ way }}. Move what both need into a file of its own.',
    },
  },
  create(context) {
    graph ??= new Map(FOLDERS.flatMap(readImports));
    return {
      ImportDeclaration(node) {
        const targets = resolve(String(node.source.value), context.filename);
        const way = targets.map((target) => findWay(target, context.filename)).find(Boolean);
        if (way) {
          const names = way.map((file) => relative(ROOT, file)).join(' → ');
          context.report({ node, messageId: 'circle', data: { way: names } });
        }
      },
    };
  },
};

function readImports(folder) {
  const files = readdirSync(folder, { recursive: true })
    .filter((path) => /(?<!\.(?:spec|test))\.ts$/.test(path))
    .map((path) => join(folder, path));
  return files.map((file) => {
    const sources = [...readFileSync(file, 'utf8').matchAll(IMPORTS)].map(([, source]) => source);
    return [file, sources.flatMap((source) => resolve(source, file))];
  });
}

/** A file of a build imports the variants of its own build. */
function resolve(source, importer) {
  if (source.startsWith('#variant/')) {
    const variants = importer.match(/\.(web|phone)\./)?.slice(1) ?? ['web', 'phone'];
    return variants.map((variant) => join(LIBRARY, `${source.slice(9)}.${variant}.ts`));
  }
  if (source.startsWith('#lib/')) {
    return [join(LIBRARY, `${source.slice(5)}.ts`)];
  }
  // Only what runs without a build names its files in full.
  const file = source.endsWith('.ts') ? source : `${source}.ts`;
  return source.startsWith('.') ? [join(dirname(importer), file)] : [];
}

/** The files from the first to the last, each importing the next, if there is such a way. */
function findWay(first, last) {
  const ways = [[first]];
  const seen = new Set([first]);
  for (const way of ways) {
    const file = way.at(-1);
    if (file === last) {
      return way;
    }
    for (const next of graph.get(file) ?? []) {
      if (!seen.has(next)) {
        seen.add(next);
        ways.push([...way, next]);
      }
    }
  }
  return undefined;
}
