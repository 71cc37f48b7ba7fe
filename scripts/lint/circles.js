import { readFileSync, readdirSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';

const LIBRARY = /^.*\/src\/lib\/modules(?=\/)/;
const IMPORTS = /^(?:import|export)\b[^;]*?\bfrom '([^']+)'/gm;

/** The imports of each file of the library, read once for a whole run. */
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
    const root = context.filename.match(LIBRARY)?.[0];
    if (!root) {
      return {};
    }
    graph ??= readGraph(root);
    return {
      ImportDeclaration(node) {
        const targets = resolve(String(node.source.value), context.filename, root);
        const way = targets.map((target) => findWay(target, context.filename)).find(Boolean);
        if (way) {
          const names = way.map((file) => file.slice(root.length + 1)).join(' → ');
          context.report({ node, messageId: 'circle', data: { way: names } });
        }
      },
    };
  },
};

function readGraph(root) {
  const files = readdirSync(root, { recursive: true })
    .filter((path) => path.endsWith('.ts') && !path.endsWith('.spec.ts'))
    .map((path) => join(root, path));
  return new Map(
    files.map((file) => {
      const sources = [...readFileSync(file, 'utf8').matchAll(IMPORTS)].map(([, source]) => source);
      return [file, sources.flatMap((source) => resolve(source, file, root))];
    }),
  );
}

/** A file of a build imports the variants of its own build. */
function resolve(source, importer, root) {
  if (source.startsWith('#variant/')) {
    const variants = importer.match(/\.(web|phone)\./)?.slice(1) ?? ['web', 'phone'];
    return variants.map((variant) => join(root, `${source.slice(9)}.${variant}.ts`));
  }
  if (source.startsWith('#lib/')) {
    return [join(root, `${source.slice(5)}.ts`)];
  }
  return source.startsWith('.') ? [normalize(join(dirname(importer), `${source}.ts`))] : [];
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
