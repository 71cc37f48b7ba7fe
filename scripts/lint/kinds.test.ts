/*
 * Compares the modules and forms on disk with the text of the lists that import them, and fails
 * naming those no list mentions.
 */
import { globSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, it } from 'vitest';

const library = join(import.meta.dirname, '../../src/lib/modules');
const find = (pattern: string) => globSync(pattern, { cwd: library });

it.each([
  {
    what: 'module',
    files: '{elements,actions}/**/*.module.ts',
    // Parts of a kind stand in its own module.
    lists: '{base/{*modules,elements-of-this-build.*},elements/*/*.module}.ts',
  },
  {
    what: 'form',
    files: '{elements,actions}/**/config/*-form.ts',
    lists: 'config-forms/designer/form/kind-forms.ts',
  },
])('the $what of every kind stands in the list', ({ files, lists }) => {
  const listed = find(lists).map((file) => readFileSync(join(library, file), 'utf8'));
  // A file counts as listed when its base name stands between a slash and a closing quote:
  // `text.module.ts` needs `/text.module'` in one of the lists.
  const missing = find(files).filter(
    (file) => !listed.join('\n').includes(`/${basename(file, '.ts')}'`),
  );
  expect(missing).toEqual([]);
});
