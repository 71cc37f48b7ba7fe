import type { FilesByField } from './sync-plan';

/** How many files have to come with a document. */
export function countFiles({ filesToDownload = {} }: { filesToDownload?: FilesByField }): number {
  return Object.values(filesToDownload).flat(2).length;
}
