/*
 * Compares docs/projects.md with what describeKinds makes of the definitions now, so a stale page
 * fails.
 */
import { readFile } from 'node:fs/promises';
import { expect, it } from 'vitest';
import { describeKinds, page } from './describe-kinds.ts';

it('lists the kinds as they are defined; `npm run docs` writes the list again', async () => {
  const text = await readFile(page, 'utf8');
  expect(text).toContain('#### LabelAndTextQuestion');
  expect(text).toBe(await describeKinds());
});
