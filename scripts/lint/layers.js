/**
 * The order of the library's folders: a file imports from its own line and those above. A folder that
 * stands by itself leaves the one that it lies in.
 */
export const LAYERS = [
  { holds: 'the shapes of stored data', folders: ['documents'] },
  { holds: 'what everybody needs', folders: ['shared'] },
  {
    holds: 'the bases of all pieces, and their registries',
    folders: ['config-forms/definitions', 'config-management/registries', 'actions/helpers'],
  },
  {
    holds: 'the loaded configuration',
    folders: [
      'config-management/global-pieces',
      'config-management/state',
      'config-management/decoder',
      'config-management/tree',
    ],
  },
  { holds: 'the device log', folders: ['shared/log'] },
  { holds: 'database, files and stored values', folders: ['storage'] },
  { holds: 'expressions and events', folders: ['dynamic/expressions', 'dynamic/transfer'] },
  {
    holds: 'runs of actions, requests, who is signed in',
    folders: ['actions/framework', 'actions/http', 'authentication'],
  },
  { holds: 'the way from page to page', folders: ['dynamic/navigation'] },
  {
    holds: 'loading of configurations',
    folders: [
      'config-management/settings',
      'config-management/versions',
      'config-management/appearance',
      'config-management/assets',
      'config-management/loading',
    ],
  },
  { holds: 'the bases of all elements', folders: ['elements/framework'] },
  { holds: 'the bases of all questions', folders: ['elements/question'] },
  { holds: 'the host that shows an element', folders: ['elements/host'] },
  {
    holds: 'the kinds, and the screens',
    folders: [
      'elements',
      'actions',
      'synchronisation',
      'dynamic/pages',
      'shared/dialogs',
      'authentication/password-dialogs',
    ],
  },
  { holds: 'the table of services by name', folders: ['config-management/named-services'] },
  { holds: 'the root modules', folders: ['base'] },
  {
    holds: 'the designer, which comes on demand',
    folders: [
      'config-management/editing',
      'config-management/online',
      'config-forms/designer',
      'config',
    ],
  },
];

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
    if (!LIBRARY.test(context.filename)) {
      return {};
    }
    const path = context.filename.replace(LIBRARY, '');
    const place = findPlace(path);

    function check(node) {
      const targetPath = node.source && toLibraryPath(String(node.source.value), path);
      if (!targetPath) {
        return;
      }
      const target = findPlace(targetPath);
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
  const path = file.replace(/^(?:elements|actions)\/.*\/config\//, 'config/');
  return LAYERS.flatMap(({ folders }, level) => folders.map((folder) => ({ folder, level })))
    .filter(({ folder }) => path.startsWith(`${folder}/`))
    .sort((a, b) => b.folder.length - a.folder.length)[0];
}

function toLibraryPath(source, importer) {
  if (source.startsWith('.')) {
    return new URL(source, `file:///${importer}`).pathname.slice(1);
  }
  return source.match(/^#(?:lib|variant)\/(.*)/)?.[1];
}
