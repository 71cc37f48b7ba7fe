import { partsOf } from '#lib/config-management/online/versions/commit-parts';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type { ImpactedConfig, ProjectConfiguration } from '#lib/documents/config-document';
import type { ChangeRecord } from './change-record';

/** These need not be kept twice. */
const HELD_BY_COMMIT = [
  'migratedConfig',
  'newGlobalConfig',
  'newTests',
  'newTranslation',
  'olderConfig',
  'parentElementRaw',
];

/** What it takes to make an edit again: what was done, and the parts that it changed as they were. */
export function describeEdit(
  change: ChangeRecord,
  changes: ImpactedConfig,
  configuration: ProjectConfiguration,
): Required<Pick<PendingCommit, 'change' | 'before'>> {
  const done = Object.entries(change).filter(([name]) => !HELD_BY_COMMIT.includes(name));
  return {
    change: Object.fromEntries(done) as { type: string },
    before: findPartsBefore(changes, configuration),
  };
}

/** The parts that changes touch, as a configuration holds them. */
export function findPartsBefore(
  changes: ImpactedConfig,
  { pages, ...parts }: ProjectConfiguration,
): ImpactedConfig {
  const isTouched = ([name]: [string, unknown]) => name in changes;
  const touched = partsOf(changes);
  const ids = changes.pages?.map((page) => page.object.id);
  return {
    ...Object.fromEntries(Object.entries(parts).filter(isTouched)),
    pages: pages.filter(
      ({ object }) => touched.includes(`page ${object.route}`) || ids?.includes(object.id),
    ),
  };
}
