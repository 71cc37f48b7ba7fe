/*
 * Builds the pending commit of an edit that is already applied. The impact chooses which parts of
 * the edited configuration go into it, and each of these parts is noted with the commit that the
 * loaded version has. Branch, project and version come from static state, so this must run while
 * the edited configuration is still the loaded one.
 */
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { ChangeRecord } from '#lib/config-management/online/editing/change-record';
import { describeEdit } from '#lib/config-management/online/editing/describe-edit';
import type { ImpactedElements } from '#lib/config-management/online/editing/impacted-elements';
import type {
  ConfigVersion,
  ImpactedConfig,
  ProjectConfiguration,
} from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { partsOf } from '#lib/config-management/online/versions/commit-parts';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { messageOf } from './commit-message';

/** The commit of an edit, with the parts that it touched as they stand in the edited configuration. */
export function getCommitToSave(
  change: ChangeRecord,
  impact: ImpactedElements,
  configuration: ProjectConfiguration,
  before: ProjectConfiguration,
): PendingCommit {
  const impactedConfig = getImpactedConfig(impact, configuration);
  const { configInfo, configVersion } = StaticConfig.config;
  const { configCommitId } = configVersion as ConfigVersion;
  // Touched parts p and q on commit 7 become { p: 7, q: 7 }.
  const bases = partsOf(impactedConfig).map((part) => [part, configCommitId]);
  return {
    id: ComponentUtils.generateId(),
    branchName: StaticOnlineConfig.currentGitBranch ?? 'master',
    repository: repositoryOf(configInfo?.projectCode ?? ''),
    impactedConfig,
    message: messageOf(change),
    bases: Object.fromEntries(bases),
    ...describeEdit(change, impactedConfig, before),
  };
}

/** The repository that holds the configuration of a project. */
export function repositoryOf(projectCode: string): string {
  return `tavlo-app-config-${projectCode}`;
}

export function getImpactedConfig(
  { routes, deletedRoutes, ...parts }: ImpactedElements,
  configuration: ProjectConfiguration,
): ImpactedConfig {
  // What remains beside the routes are flags, and the name of a flag is also the key under which
  // its part is read from the configuration.
  const touched = Object.entries(parts).filter(([, isTouched]) => isTouched);
  // Spreading false adds nothing, so without routes the result has no pages key at all, rather
  // than an empty list. Values and pages are those of the configuration itself, not copies.
  return {
    ...Object.fromEntries(
      touched.map(([part]) => [part, configuration[part as keyof typeof parts]]),
    ),
    ...(routes.length > 0 && {
      pages: configuration.pages.filter(({ object }) => routes.includes(object.route)),
    }),
    ...(deletedRoutes.length > 0 && { deletedRoutes }),
  };
}
