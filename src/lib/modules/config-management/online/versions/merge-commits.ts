import type { Commit } from '#lib/config-management/loading/settings/loading-settings';
import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPage,
} from '#lib/documents/config-document';
import { applyCommit } from '../../loading/apply-commit';

/** One commit that changes what the given ones change, one after the other. */
export function mergeCommits(commits: readonly Commit[], note: string): Commit {
  if (commits.length === 0) {
    throw new Error('merge reguire at least one commit');
  }
  const changes = commits.map(({ impactedConfig }) => impactedConfig);
  const deletedRoutes = [...new Set(changes.flatMap((change) => change.deletedRoutes ?? []))];
  const nothing = { pages: [] as StoredPage[] } as ProjectConfiguration;
  const impactedConfig = changes.reduce(applyCommit, nothing) as ImpactedConfig;
  const [{ branchName, repository }] = commits;
  return {
    // The server knows a push that it took already by this.
    id: commits.map(({ id }) => id).join('+'),
    branchName,
    repository,
    impactedConfig: { ...impactedConfig, ...(deletedRoutes.length > 0 && { deletedRoutes }) },
    message: note,
  };
}
