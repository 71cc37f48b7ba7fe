import type { ProjectConfiguration, StoredDatabaseManager } from '#lib/documents/config-document';
import type { CommitEntry } from '#lib/documents/server-messages';
import { conflict, notFound, RequestFailure } from '../failure.ts';
import type { Commits, NewCommit } from './commits.ts';
import type { TagSettings } from './project-files.ts';

/** The branch that designers don't push to. That of a project with a folder follows the files. */
export const mainBranch = 'master';

interface ProjectState {
  code: string;
  name: string;
  /** Tags that are there before any designer made one. */
  tags?: Record<string, TagSettings>;
  branches?: string[];
  hasFolder?: boolean;
}

/** One project with its branches. */
export class Project {
  readonly code: string;
  readonly name: string;
  readonly tags: Record<string, TagSettings>;
  private readonly commits: Commits;
  private readonly firstBranches: string[];
  private readonly hasFolder: boolean;

  constructor(commits: Commits, { code, name, tags, branches, hasFolder }: ProjectState) {
    this.commits = commits;
    this.code = code;
    this.name = name;
    this.tags = tags ?? {};
    this.firstBranches = branches ?? [];
    this.hasFolder = hasFolder ?? false;
  }

  get branches(): string[] {
    return [...new Set([...this.commits.branches(this.code), ...this.firstBranches])];
  }

  /** The newest commit of a branch. Fails when there is no such branch. */
  newest(branch = mainBranch): string {
    const source = this.firstBranches.includes(branch) ? mainBranch : branch;
    const commitId =
      this.commits.newest(this.code, branch) ?? this.commits.newest(this.code, source);
    if (!commitId) {
      throw new RequestFailure(
        400,
        'BranchDoesNotExistException',
        `project ${this.code} has no branch ${branch}`,
      );
    }
    return commitId;
  }

  /** The newest commit of the whole project. */
  newestOfAll(): string {
    return this.commits.newestOfAll(this.code) ?? this.newest();
  }

  /**
   * Starts a branch with the newest of the project: its files, or what was pushed last. One that exists stays
   * as it is.
   */
  addBranch(branch: string): void {
    if (!this.branches.includes(branch)) {
      const newest = this.hasFolder ? this.newest() : this.newestOfAll();
      this.commits.setNewest(this.code, branch, newest);
    }
  }

  hasCommit(commitId: string): boolean {
    return this.commits.document(this.code, commitId) !== undefined;
  }

  /** The commit that is named, by itself or as the newest of a branch. */
  commitOf(commitOrBranch: string): string {
    return this.branches.includes(commitOrBranch) ? this.newest(commitOrBranch) : commitOrBranch;
  }

  history(branch: string): CommitEntry[] {
    return this.commits.history(this.code, this.newest(branch));
  }

  /** The configuration of a commit, as JSON text. Fails when there is no such commit. */
  document(commitId: string): string {
    const document = this.commits.document(this.code, commitId);
    if (document === undefined) {
      throw notFound(`project ${this.code} has no commit ${commitId}`);
    }
    return document;
  }

  /** The database that the newest version of a branch describes. */
  schema(branch: string): StoredDatabaseManager {
    const { globalConfig } = JSON.parse(this.document(this.newest(branch))) as ProjectConfiguration;
    return globalConfig.object.databaseManager?.object ?? {};
  }

  /** Gives a new project its first configuration. */
  begin(document: string): void {
    const newest = this.commits.newest(this.code, mainBranch);
    if (newest && this.document(newest) !== document) {
      throw conflict(`project ${this.code} has a configuration already`);
    }
    const commitId = this.commits.add(this.code, newest, { document, message: 'New project' });
    this.commits.setNewest(this.code, mainBranch, commitId);
  }

  /** Adds a version to a branch, and answers its commit. */
  commit(branch: string, commit: NewCommit): string {
    this.requirePushable(branch);
    const commitId = this.keep(branch, commit);
    this.commits.setNewest(this.code, branch, commitId);
    return commitId;
  }

  /** Like `commit`, but the branch stays where it is. */
  keep(branch: string, commit: NewCommit): string {
    return this.commits.add(this.code, this.newest(branch), commit);
  }

  requirePushable(branch: string): void {
    if (this.hasFolder && branch === mainBranch) {
      throw conflict(
        `the branch ${branch} of project ${this.code} is kept in the project's folder`,
      );
    }
  }
}
