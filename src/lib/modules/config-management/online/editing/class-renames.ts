import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type { StyleClasses } from '#lib/documents/config-document';
import type { ChangeFields } from './change-record';

/** What a style class was called before these edits, the oldest first. */
export function findOlderName(name: string, edits: readonly PendingCommit[]): string {
  return edits.reduceRight((known, edit) => {
    const { oldClassName, newClassName } = readRename(edit);
    return newClassName === known ? oldClassName : known;
  }, name);
}

/** What a style class is called after these edits. */
export function findNewerName(name: string, edits: readonly PendingCommit[]): string {
  return edits.reduce((known, edit) => {
    const { oldClassName, newClassName } = readRename(edit);
    return oldClassName === known ? newClassName : known;
  }, name);
}

/**
 * What somebody else calls a class by now, if that can be told: a renamed class keeps its first name in its record,
 * until its styles are changed.
 */
export function findTheirName(
  name: string,
  before: StyleClasses = {},
  now: StyleClasses = {},
): string | undefined {
  const firstName = before[name]?.className ?? name;
  return Object.keys(now).find(
    (each) => now[each]?.className === firstName && each !== firstName && !(each in before),
  );
}

/** Other edits name no class. */
function readRename({ change }: PendingCommit): ChangeFields['renameCssClass'] {
  return (change ?? {}) as ChangeFields['renameCssClass'];
}
