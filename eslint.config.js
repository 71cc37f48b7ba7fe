/*
 * Sets the lint rules for the whole repository: general TypeScript rules first, then narrower
 * entries for the sources, the templates, the library and the platform layer. Most of the narrower
 * entries guard borders between parts, by banning imports or by the project's own rules on layers
 * and import circles. A file gets the rules of all entries whose patterns match it, so one library
 * file may fall under many of them. The messages tell whoever crosses a border what to do instead.
 */
import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';
import { circlesRule } from './scripts/lint/circles.js';
import { layersRule } from './scripts/lint/layers.js';

/**
 * Import paths of components, without a file ending. The variants for web and phone need patterns
 * of their own, since "*.component" doesn't match a name such as "map.component.web".
 */
const screens = ['**/*.component', '**/*.component.web', '**/*.component.phone'];

/**
 * When two entries set the same rule for a file, the later one replaces the options of the earlier
 * and doesn't add to them. Definitions and actions in the library fall under two import bans; both
 * hold because one uses the core rule and the other its TypeScript namesake. A new ban for the
 * same files has to join an existing pattern list. The first entry consists of ignores alone and
 * so excludes its folders from linting altogether, while ignores beside files or rules narrow just
 * their own entry.
 */
export default tseslint.config(
  {
    ignores: [
      'dist/',
      '.angular/',
      '.run/',
      'test-results/',
      'playwright-report/',
      'node_modules/',
    ],
  },
  {
    files: ['**/*.ts'],
    extends: [...tseslint.configs.recommended],
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ImportSpecifier[importKind="type"]',
          message: 'Import types by a statement of their own: `import type { … }`.',
        },
        {
          selector: 'Program > :not(ImportDeclaration) ~ ImportDeclaration',
          message: 'Imports stand above the code.',
        },
        {
          selector:
            'CallExpression[callee.object.type="ThisExpression"][callee.property.name=/^ng[A-Z]/]',
          message:
            'Angular calls this when the time has come. Give what you need a name of its own.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    // Tests look into what is private.
    ignores: ['**/*.spec.ts'],
    rules: { 'dot-notation': 'error' },
  },
  {
    files: ['src/**/*.ts'],
    extends: [...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      // Checks are eager (`checking-zone.ts`): pieces and page data are shared and changed in place.
      '@angular-eslint/prefer-on-push-component-change-detection': 'off',
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
    rules: {
      // `button[app-remove]` draws its content itself.
      '@angular-eslint/template/elements-content': ['error', { allowList: ['itemName'] }],
    },
  },
  {
    files: ['src/lib/**/*.{definition,action}.ts', 'src/lib/**/global-pieces/*.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              group: ['@angular/*', ...screens],
              message: 'Pieces are plain data. Reach services by name.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['src/lib/**/*.ts'],
    ignores: ['src/lib/**/config/**', 'src/lib/**/config-forms/designer/**', '**/*.spec.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              group: ['**/config/*', '**/config-forms/designer/**'],
              message: 'The player never carries the designer: it is loaded on demand.',
            },
            {
              group: ['**/src/app/**', '**/src/web/**', '**/platform/platform.*'],
              message: 'The library reaches its host through #platform only.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['src/lib/**/*.ts'],
    ignores: ['**/*.spec.ts', '**/testing/**', '**/*.benchmark.ts'],
    plugins: { library: { rules: { layers: layersRule } } },
    rules: { 'library/layers': 'error' },
  },
  {
    files: ['src/lib/**/*.ts', 'peers/**/*.ts', 'scripts/**/*.ts'],
    ignores: ['**/*.{spec,test,benchmark}.ts', '**/testing/**'],
    plugins: { imports: { rules: { circles: circlesRule } } },
    rules: { 'imports/circles': 'error' },
  },
  {
    // The console is read by those who look for a fault. Where each older line stands is noted in
    // eslint-suppressions.json; who removes one runs `eslint --prune-suppressions`.
    files: ['src/**/*.ts'],
    ignores: ['**/*.spec.ts', '**/testing/**', '**/*.benchmark.ts'],
    rules: { 'no-console': ['error', { allow: ['warn', 'error', 'info', 'debug'] }] },
  },
  {
    files: ['src/platform/**/*.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              group: ['#lib/*', '#variant/*'],
              message: 'The platform knows nothing of the library.',
            },
          ],
        },
      ],
    },
  },
);
