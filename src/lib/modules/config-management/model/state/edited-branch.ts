import { StaticConfig } from './static-config';
import { StaticOnlineConfig } from './static-online-config';

/** The branch of a project that somebody works on. */
export type EditedBranch = readonly [projectCode: string, branch: string];

/** Taken once when an act begins, and handed on: another branch may be open when an answer comes. */
export function getEditedBranch(): EditedBranch {
  return [StaticConfig.configCode ?? '', StaticOnlineConfig.currentGitBranch ?? 'master'];
}

export function isStillEdited([projectCode, branch]: EditedBranch): boolean {
  const [openProject, openBranch] = getEditedBranch();
  return projectCode === openProject && branch === openBranch;
}
