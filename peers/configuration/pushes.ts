import type { DatabaseSync } from 'node:sqlite';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import type { Push, PushedCommit } from '#lib/documents/server-messages';
import { applyCommit } from '../../src/lib/modules/config-management/loading/apply-commit.ts';
import { inTransaction } from '../database.ts';
import { RequestFailure } from '../failure.ts';
import type { Project } from './project.ts';
import type { SavedVersions } from './saved-versions.ts';

/** Puts the edits of designers on top of the branches. */
export class Pushes {
  private readonly database: DatabaseSync;
  private readonly savedVersions: SavedVersions;

  constructor(database: DatabaseSync, savedVersions: SavedVersions) {
    this.database = database;
    this.savedVersions = savedVersions;
  }

  /**
   * Answers the newest commit. Edits that came before are left out: their designer never got the answer.
   * The others are refused when they were made on an older commit, whose parts they would bring back.
   */
  push(project: Project, branch: string, { commits, groupNote, baseCommitId }: Push): string {
    project.requirePushable(branch);
    return inTransaction(this.database, () => {
      const newCommits = commits.filter((commit) => this.isNew(project, branch, commit));
      if (newCommits.length > 0) {
        if (baseCommitId && baseCommitId !== project.newest(branch)) {
          throw new RequestFailure(
            409,
            'BranchMovedException',
            `the branch ${branch} of project ${project.code} has a newer commit than ${baseCommitId}`,
          );
        }
        this.savedVersions.keepAutomatically(project, branch);
      }
      for (const { impactedConfig, message = '' } of newCommits) {
        const before = JSON.parse(project.document(project.newest(branch))) as ProjectConfiguration;
        const document = JSON.stringify(applyCommit(before, impactedConfig));
        project.commit(branch, { document, message, notes: groupNote ?? '' });
      }
      return project.newest(branch);
    });
  }

  /** A merged commit names all its edits, which may have come one by one before. */
  private isNew({ code }: Project, branch: string, { id }: PushedCommit): boolean {
    const note = this.database.prepare('INSERT OR IGNORE INTO pushed_edits VALUES (?, ?, ?)');
    const added = id?.split('+').filter((each) => note.run(code, branch, each).changes === 1);
    return !added || added.length > 0;
  }
}
