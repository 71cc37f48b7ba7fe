import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { StoredPiece } from '#lib/documents/config-document';
import { root } from '../build-device.ts';

export const PROJECT = join(root, 'peers/projects/orders01');

/** What belongs to a page, which a device without screens doesn't have. */
const OF_PAGES = ['SubmitForm', 'Link', 'GenerateDynamicData'];

export async function readSample<Content>(file: string): Promise<Content> {
  return JSON.parse(await readFile(join(PROJECT, file), 'utf8')) as Content;
}

/** The actions of a list in the sample project whose users sign in. */
export async function readActions(file: string, listId: string): Promise<StoredPiece[]> {
  const list = find(await readSample(file), listId);
  if (!list) {
    throw new Error(`${file} has no ${listId}`);
  }
  const { actions } = list as { actions: StoredPiece[] };
  return actions.filter((action) => !OF_PAGES.includes(action.class));
}

function find(value: unknown, id: string): unknown {
  if (typeof value !== 'object' || value === null) {
    return undefined;
  }
  if ((value as { id?: unknown }).id === id) {
    return value;
  }
  for (const member of Object.values(value)) {
    const found = find(member, id);
    if (found) {
      return found;
    }
  }
  return undefined;
}
