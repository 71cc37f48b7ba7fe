/*
 * Reads and writes the designer's git settings, which are one stored value: each edit reads it
 * whole, changes a part and writes it back. The branch is also kept in the tab's session storage,
 * which wins when it is looked up.
 */
import type { Commit, GitSettings } from './loading-settings';
import type { StoredSetting } from './stored-setting';

// The designer's branch of each project, and the commits that lie among the settings.

type Setting = StoredSetting<Partial<GitSettings>>;

export function saveBranch(setting: Setting, projectCode: string, branch: string): void {
  const git = read(setting);
  git.currentGitBranch[projectCode] = branch;
  setting.write(git);
  sessionStorage[`branch-${projectCode}`] = branch;
}

export function findBranch(setting: Setting, projectCode: string): string {
  const own = sessionStorage[`branch-${projectCode}`] as string | undefined;
  // The tab's own branch comes first, then the one saved last for the project, then 'master'.
  return own ?? read(setting).currentGitBranch[projectCode] ?? 'master';
}

export function findCommits(setting: Setting, projectCode: string, branch: string): Commit[] {
  return read(setting).notPushedCommits[projectCode]?.notPushedCommits?.[branch] ?? [];
}

export function listCommits(
  setting: Setting,
): { projectCode: string; branch: string; commit: Commit }[] {
  // Flattens project, branch and commits into one list, in which each commit carries its project
  // and branch.
  return Object.entries(read(setting).notPushedCommits).flatMap(([projectCode, project]) =>
    Object.entries(project.notPushedCommits ?? {}).flatMap(([branch, commits]) =>
      commits.map((commit) => ({ projectCode, branch, commit })),
    ),
  );
}

export function removeCommits(setting: Setting): void {
  // The chosen branches stay.
  setting.write({ ...read(setting), notPushedCommits: {} });
}

/**
 * Fills in missing parts, so the callers can index both maps even before anything was stored.
 */
function read(setting: Setting): GitSettings {
  const git = setting.read();
  return {
    currentGitBranch: git?.currentGitBranch ?? {},
    notPushedCommits: git?.notPushedCommits ?? {},
  };
}
