/**
 * The rooms of the library, from the ground up: a file imports from its own floor and those below. The words
 * are those of docs/architecture.md.
 */
export const LAYERS = [
  { holds: 'stored data, and what everybody needs', folders: ['documents', 'shared'] },
  {
    holds: 'the pieces of a configuration',
    folders: ['config-forms/definitions', 'config-management/model', 'actions/helpers'],
  },
  { holds: 'the device log, and what the device stores', folders: ['shared/log', 'storage'] },
  {
    holds: 'expressions, and runs of actions',
    folders: ['dynamic/expressions', 'actions/framework'],
  },
  {
    holds: 'the way from page to page, and who is signed in',
    folders: ['dynamic/navigation', 'shared/dialogs', 'authentication'],
  },
  { holds: 'how a configuration is loaded', folders: ['config-management/loading'] },
  { holds: 'what all elements have in common', folders: ['elements/framework'] },
  {
    holds: 'the kinds, and the screens',
    folders: ['elements', 'actions', 'dynamic/pages', 'synchronisation'],
  },
  { holds: 'the root modules, the lists of kinds and the services', folders: ['base'] },
  {
    holds: 'the designer, which comes on demand',
    folders: ['config-management/online', 'config-forms/designer', 'config'],
  },
];

/**
 * Matches up to and including the modules folder, so that removing the match leaves a path that
 * begins like the folders of the table.
 */
const LIBRARY = /^.*\/src\/lib\/modules\//;

/** @type {import('eslint').Rule.RuleModule} */
export const layersRule = {
  meta: {
    type: 'problem',
    schema: [],
    messages: {
      order:
        '"{{ target }}" ({{ targetHolds }}) stands on top of "{{ folder }}" ({{ holds }}), which must not know it. ' +
        'Move what both need down, or reach a service by its name. The order is in scripts/lint/layers.js.',
      unknown: 'Give "{{ path }}" its place in the order of folders, in scripts/lint/layers.js.',
    },
  },
  create(context) {
    // Without visitors, a file outside the library may import from any layer.
    if (!LIBRARY.test(context.filename)) {
      return {};
    }
    const path = context.filename.replace(LIBRARY, '');
    const place = findPlace(path);

    function check(node) {
      // An export without `from` has no source, and a package gives no library path; neither has a
      // layer to compare.
      const targetPath = node.source && toLibraryPath(String(node.source.value), path);
      if (!targetPath) {
        return;
      }
      const target = findPlace(targetPath);
      // The importing file is named first if it has no place itself; otherwise the target is the
      // one to add to the table.
      if (!place || !target) {
        context.report({ node, messageId: 'unknown', data: { path: place ? targetPath : path } });
      } else if (target.level > place.level) {
        context.report({
          node,
          messageId: 'order',
          data: {
            target: target.folder,
            targetHolds: LAYERS[target.level].holds,
            folder: place.folder,
            holds: LAYERS[place.level].holds,
          },
        });
      }
    }
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};

/** The innermost folder of the table that holds the path. The designer's forms lie beside their kinds. */
function findPlace(file) {
  // `elements/text/config/text-form.ts` becomes `config/text-form.ts` and so counts to the top
  // layer instead of that of `elements`.
  const path = file.replace(/^(?:elements|actions)\/.*\/config\//, 'config/');
  // The longest folder wins: `elements/framework/a.ts` lies in both `elements` (level 7) and
  // `elements/framework` (level 6), and gets 6. The slash keeps `config` from matching
  // `config-forms/`. A path in no folder gives undefined, which the caller reports as unknown.
  return LAYERS.flatMap(({ folders }, level) => folders.map((folder) => ({ folder, level })))
    .filter(({ folder }) => path.startsWith(`${folder}/`))
    .sort((a, b) => b.folder.length - a.folder.length)[0];
}

function toLibraryPath(source, importer) {
  if (source.startsWith('.')) {
    // The URL only works out the dots: `../dialogs/b` in `shared/log/a.ts` gives
    // `/shared/dialogs/b`, and the slice takes off the first slash.
    return new URL(source, `file:///${importer}`).pathname.slice(1);
  }
  return source.match(/^#(?:lib|variant)\/(.*)/)?.[1];
}
