import type { ProjectFiles } from '../configuration/project-files.ts';
import { RequestFailure } from '../failure.ts';
import type { Identity } from '../identity/identity.ts';

/** Fails when the sender of an "Authorization" header may not use a project's back end, or not see the table. */
export type Guard = (
  projectCode: string,
  authorization: string | undefined,
  shownTable?: string,
) => Promise<void>;

/** Lets in everybody, or only the users of applications where the project wants that. */
export function guardBackEnd(projects: ProjectFiles, identity: Identity): Guard {
  return async (projectCode, authorization, shownTable = '') => {
    const { needsUser, openTables = [] } = (await projects.settings(projectCode))?.backEnd ?? {};
    const isOpen = !needsUser || openTables.includes(shownTable);
    if (isOpen || identity.findSender(authorization, 'users')) {
      return;
    }
    throw identity.findSender(authorization, 'designers')
      ? new RequestFailure(403, 'ForbiddenException', 'designers have no access to documents')
      : new RequestFailure(401, 'NotAuthorizedException', 'wrong user name or password');
  };
}
