import { path } from '#lib/config-management/loading/request-path';
import { repositoryOf } from '#lib/config-management/online/commit-to-save';
import { readInstallation } from '#lib/shared/environment/installation';

/** The page of a commit in the cloud provider's console. */
export function addressOfCommit(projectCode: string, commitId: string): string {
  const { consoleAddress = '', consoleRegion = '' } = readInstallation();
  const page = path`/codesuite/codecommit/repositories/${repositoryOf(projectCode)}/commit/${commitId}`;
  return `${consoleAddress}${page}?${new URLSearchParams({ region: consoleRegion })}`;
}

/** What the devices of a project have written, in the console. */
export function addressOfLog(projectCode: string): string {
  return `${readInstallation().logConsoleAddress ?? ''}tavlo-app-${encodeURIComponent(projectCode)}`;
}
