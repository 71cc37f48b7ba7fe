/*
 * Stores names for commits in a database table, where each name belongs to one project and keeps
 * the branch and commit it was given. A name is never moved: adding it again either changes
 * nothing or fails.
 */
import type { DatabaseSync } from 'node:sqlite';
import { conflict, notFound } from '../failure.ts';
import type { Project } from './project.ts';

/** Names for single commits. Players know nothing of them: they ask for project tags. */
export class GitTags {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  /** Names the newest commit of a branch. */
  add(project: Project, name: string, branch: string): void {
    const commitId = project.newest(branch);
    const known = this.find(project, name);
    // Repeating a request is fine while the branch has no newer commit. Once the branch has moved
    // on, the same name and branch are a conflict, and the tag has to be removed first.
    if (known && (known.branch !== branch || known.commitId !== commitId)) {
      throw conflict(`project ${project.code} has a git tag ${name} already`);
    }
    // The values go in by position, so their order must match the table's columns.
    this.database
      .prepare('INSERT OR IGNORE INTO git_tags VALUES (?, ?, ?, ?)')
      .run(project.code, name, branch, commitId);
  }

  branchOf(project: Project, name: string): string | undefined {
    return this.find(project, name)?.branch;
  }

  remove(project: Project, name: string): void {
    const { changes } = this.database
      .prepare('DELETE FROM git_tags WHERE project_code = ? AND name = ?')
      .run(project.code, name);
    // No deleted row means that this project had no such tag, even if another project has one of
    // that name.
    if (!changes) {
      throw notFound(`project ${project.code} has no git tag ${name}`);
    }
  }

  private find({ code }: Project, name: string): { branch: string; commitId: string } | undefined {
    return this.database
      .prepare(
        'SELECT branch, commit_id AS commitId FROM git_tags WHERE project_code = ? AND name = ?',
      )
      .get(code, name) as { branch: string; commitId: string } | undefined;
  }
}
