/*
 * Stores configurations as a chain of commits in SQLite, where a branch is a row that names its
 * newest commit. `add` writes a commit but moves no branch: the caller passes the id that it
 * answers to `setNewest`. Reading goes the other way, from a branch to its commit id and from
 * there to the document or the history.
 */
import { createHash } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { CommitEntry } from '#lib/documents/server-messages';

/** A new version of a project's configuration, as JSON text. */
export interface NewCommit {
  document: string;
  message: string;
  notes?: string;
}

const LISTED_COMMITS = 50;

/** The commits of all projects, each with the whole configuration, and the newest one of each branch. */
export class Commits {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  /**
   * Moving a branch updates its row in place, so the order stays that in which the branches were
   * first stored.
   */
  branches(code: string): string[] {
    return this.database
      .prepare('SELECT name FROM branches WHERE project_code = ? ORDER BY rowid')
      .all(code)
      .map((row) => String(row['name']));
  }

  newest(code: string, branch: string): string | undefined {
    const row = this.database
      .prepare('SELECT commit_id FROM branches WHERE project_code = ? AND name = ?')
      .get(code, branch);
    return row?.['commit_id'] as string | undefined;
  }

  /** The youngest of the commits that end the branches. */
  newestOfAll(code: string): string | undefined {
    const row = this.database
      .prepare(
        `SELECT id FROM commits
         WHERE project_code = ?1 AND id IN (SELECT commit_id FROM branches WHERE project_code = ?1)
         ORDER BY rowid DESC LIMIT 1`,
      )
      .get(code);
    return row?.['id'] as string | undefined;
  }

  document(code: string, commitId: string): string | undefined {
    const row = this.database
      .prepare('SELECT document FROM commits WHERE project_code = ? AND id = ?')
      .get(code, commitId);
    return row?.['document'] as string | undefined;
  }

  /** The commit and those before it, newest first. */
  history(code: string, commitId: string): CommitEntry[] {
    // Follows `parent_id` until a commit has none or 50 rows are found, the given commit included.
    // `age` counts the steps back, so the given commit has 0 and its parent 1. An unknown id gives
    // an empty list.
    return this.database
      .prepare(
        `WITH RECURSIVE history (id, parent_id, message, notes, age) AS (
           SELECT id, parent_id, message, notes, 0 FROM commits WHERE project_code = ?1 AND id = ?2
           UNION ALL
           SELECT commits.id, commits.parent_id, commits.message, commits.notes, age + 1
           FROM commits JOIN history ON commits.project_code = ?1 AND commits.id = history.parent_id
           LIMIT ${LISTED_COMMITS}
         )
         SELECT id AS commitId, message, notes FROM history ORDER BY age`,
      )
      .all(code, commitId)
      .map((row) => ({ ...row }) as unknown as CommitEntry);
  }

  setNewest(code: string, branch: string, commitId: string): void {
    this.database
      .prepare(
        `INSERT INTO branches (project_code, name, commit_id) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET commit_id = excluded.commit_id`,
      )
      .run(code, branch, commitId);
  }

  /** Puts a commit on top of another, or answers that one when the configuration stays the same. */
  add(code: string, parentId: string | undefined, commit: NewCommit): string {
    // Compares the texts, so another order of keys counts as a change. The message and notes of an
    // unchanged configuration are dropped.
    if (parentId && this.document(code, parentId) === commit.document) {
      return parentId;
    }
    const { document, message, notes = '' } = commit;
    // The id depends on the parent and the content but not on the time. Adding the same commit to
    // the same parent again gives the same id, and the insert below then keeps the first row with
    // its first date.
    const id = createHash('sha256')
      .update(JSON.stringify([parentId, message, notes, document]))
      .digest('hex')
      .slice(0, 40);
    this.database
      .prepare('INSERT OR IGNORE INTO commits VALUES (?, ?, ?, ?, ?, ?, ?)')
      .run(code, id, parentId ?? null, message, notes, document, new Date().toISOString());
    return id;
  }
}
