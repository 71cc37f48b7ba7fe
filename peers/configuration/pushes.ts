import type { DatabaseSync } from 'node:sqlite';
import { applyCommit } from '../../src/lib/modules/config-management/versions/apply-commit.ts';
import type {
  ImpactedConfig,
  ProjectConfiguration,
} from '../../src/lib/modules/documents/config-document.ts';
import { inTransaction } from '../database.ts';
import type { Project } from './project.ts';
import type { SavedVersions } from './saved-versions.ts';

/** An edit as the designer records it. */
export interface PushedCommit {
  /** Tells an edit from another one that changes the same. */
  id?: string;
  impactedConfig: ImpactedConfig;
  message?: string;
}

/** Puts the edits of designers on top of the branches. */
export class Pushes {
  private readonly database: DatabaseSync;
  private readonly savedVersions: SavedVersions;

  constructor(database: DatabaseSync, savedVersions: SavedVersions) {
    this.database = database;
    this.savedVersions = savedVersions;
  }

  /** Answers the newest commit. Edits that came before are left out: their designer never got the answer. */
  push(project: Project, branch: string, commits: PushedCommit[], notes: string): string {
    project.requirePushable(branch);
    return inTransaction(this.database, () => {
      const newCommits = commits.filter((commit) => this.isNew(project, branch, commit));
      if (newCommits.length > 0) {
        this.savedVersions.keepAutomatically(project, branch);
      }
      for (const { impactedConfig, message = '' } of newCommits) {
        const before = JSON.parse(project.document(project.newest(branch))) as ProjectConfiguration;
        const document = JSON.stringify(applyCommit(before, impactedConfig));
        project.commit(branch, { document, message, notes });
      }
      return project.newest(branch);
    });
  }

  private isNew({ code }: Project, branch: string, { id }: PushedCommit): boolean {
    const { changes } = id
      ? this.database
          .prepare('INSERT OR IGNORE INTO pushed_edits VALUES (?, ?, ?)')
          .run(code, branch, id)
      : { changes: 1 };
    return changes === 1;
  }
}
