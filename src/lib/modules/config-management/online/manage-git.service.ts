/*
 * Sends the git work of a project to the configuration server and passes the answers on as
 * observables. Saving, listing branches and starting one take the project from the caller, while
 * the commit list and the tag requests read the branch, and the latter the project too, from
 * static state at the moment of the call. Most requests go through the private helpers, which put
 * the server address in front; deleting a tag talks to the older project API instead. Creating and
 * listing also show a notice on failure, whereas saving and tagging leave a failure to the caller.
 */
import type { HttpResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, tap } from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { Commit } from '#lib/config-management/loading/settings/loading-settings';
import { branchPath, path } from '#lib/config-management/loading/request-path';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { CommitEntry, Push, PushReply } from '#lib/documents/server-messages';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { repositoryOf } from './commit-to-save';
import { ConfigHttpService } from './config-http.service';
import { NoticesService } from './notices.service';
import { SavedVersionReloadService } from './saved-version-reload.service';

/** Manages the branches of a project on the configuration server. */
@Injectable({ providedIn: 'root' })
export class ManageGitService {
  private readonly http = inject(ConfigHttpService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly savedVersion = inject(SavedVersionReloadService);
  private readonly notices = inject(NoticesService);

  /** Starts a branch. The current one stays the one that is edited. */
  createBranch(projectCode: string, name: string): Observable<unknown> {
    // Branch and tag are read when the method is called, so a switch made while the answer is on
    // its way does not change which configuration is dropped and reloaded.
    const place = getEditedBranch();
    const { configTag } = StaticConfig;
    return this.post(path`/git/${projectCode}/create-branch/` + branchPath(name), {}).pipe(
      tap(() => {
        // This runs on success alone: a failed request skips it, so the stored configuration stays
        // and nothing is reloaded.
        this.localStorage.deleteConfig(projectCode, configTag ?? '');
        this.savedVersion.reloadIn(place);
        this.notices.show(`Branche ${name} créée !`, 2000);
      }),
      this.reportFailure('Branche non créée !'),
    );
  }

  getAllBranches(projectCode: string): Observable<{ branches: string[] }> {
    return this.get<{ branches: string[] }>(path`/git/${projectCode}/get-all-branches`).pipe(
      this.reportFailure('Erreur lors de la récupération des branches'),
    );
  }

  /** The last commits of the current branch, newest first. */
  getCommits(projectCode: string): Observable<CommitEntry[]> {
    const commits = path`/git/${projectCode}/get-last-commits/` + branchPath(currentBranch());
    return this.get<CommitEntry[]>(commits).pipe(
      this.reportFailure('Erreur lors de la récupération des commits'),
    );
  }

  /**
   * Puts commits on top of a branch. Emits what the server says of it: it may refuse them when the branch
   * ends with another commit than the one that they were made on.
   */
  saveMultiToGit(
    [projectCode, branch]: EditedBranch,
    commits: Commit[],
    groupNote: string,
    baseCommitId: string,
  ): Observable<PushReply['body']> {
    // The branch comes with the call and not from static state, so commits can go to another
    // branch than the one on screen.
    const address = path`/config/${projectCode}/save-config/` + branchPath(branch);
    const body: Push = { commits, groupNote, baseCommitId };
    // A null reply, or one without a body, becomes an empty object, so the caller can read its
    // fields without a check. Errors pass through without a notice.
    return this.post<Partial<PushReply> | null>(address, body).pipe(
      map((reply) => reply?.body ?? {}),
    );
  }

  /** Names the newest commit of the current branch. */
  saveConfigVersionGit(tagName: string): Observable<unknown> {
    return this.post(path`/git/${currentProject()}/add-tag`, {
      branchName: currentBranch(),
      tagName,
    });
  }

  /** Emits the whole answer: the tag is gone when its status is 200. */
  deleteConfigVersionGit(tag: string): Observable<HttpResponse<unknown>> {
    // The private helpers use the other server address, so this one is put together here and the
    // HTTP service is called directly.
    const url = EnvironmentLoader.getConfigUrlProjectOld() + path`${currentProject()}/config-git`;
    const params = {
      option: 'DELETETAG',
      tag,
      repository: repositoryOf(currentProject()),
      branchName: currentBranch(),
    };
    return this.http.delete(url, { params });
  }

  private get<Answer>(address: string): Observable<Answer> {
    return this.http.get(`${EnvironmentLoader.getConfigUrl()}${address}`);
  }

  private post<Answer>(address: string, body: object): Observable<Answer> {
    return this.http.post(`${EnvironmentLoader.getConfigUrl()}${address}`, body);
  }

  /**
   * Looks on without catching: after the notice the error still reaches the subscriber, who needs
   * a handler of his own.
   */
  private reportFailure<Value>(text: string): MonoTypeOperatorFunction<Value> {
    return tap({ error: () => this.notices.show(text) });
  }
}

function currentProject(): string {
  return StaticConfig.configCode ?? '';
}

/**
 * Master stands in when the branch is null or undefined; requests that name the current branch get
 * it from here.
 */
function currentBranch(): string {
  return StaticOnlineConfig.currentGitBranch ?? 'master';
}
