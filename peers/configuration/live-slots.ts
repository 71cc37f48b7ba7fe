import type { DatabaseSync } from 'node:sqlite';
import type { LiveChange } from '#lib/documents/server-messages';
import { applyCommit } from '../../src/lib/modules/config-management/loading/apply-commit.ts';
import { notFound } from '../failure.ts';
import type { Project } from './project.ts';

/** What a designer saved: a whole configuration, or the commit that changed it. */
export interface SavedChange {
  type: LiveChange['type'];
  /** JSON text. */
  content: string;
}

type StoredChange = SavedChange & { id: number };

/** The configurations that designers edit live, each under a live code, for the phones that follow. */
export class LiveSlots {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  save(project: Project, live: string, { type, content }: SavedChange): void {
    if (type === 'full') {
      // The change before stays for the phones that are about to fetch it.
      const [newest = 0] = this.newestIds(project, live);
      this.database
        .prepare('DELETE FROM live_changes WHERE project_code = ? AND live_code = ? AND id < ?')
        .run(project.code, live, newest);
    }
    this.database
      .prepare(
        'INSERT INTO live_changes (project_code, live_code, type, content) VALUES (?, ?, ?, ?)',
      )
      .run(project.code, live, type, content);
  }

  /** The ids of the two newest changes, newest first. */
  newestIds({ code }: Project, live: string): number[] {
    return this.database
      .prepare(
        'SELECT id FROM live_changes WHERE project_code = ? AND live_code = ? ORDER BY id DESC LIMIT 2',
      )
      .all(code, live)
      .map((row) => Number(row['id']));
  }

  /** The change that a phone heard of: a newer one may have come since. */
  change(project: Project, live: string, id?: number): SavedChange {
    const changes = this.changes(project, live);
    const change = id === undefined ? changes.at(-1) : changes.find((each) => each.id === id);
    if (!change) {
      throw notFound(`the live change ${id} of project ${project.code} is gone`);
    }
    return change;
  }

  /** The whole configuration with all changes, as JSON text. */
  configuration(project: Project, live: string): string {
    const changes = this.changes(project, live);
    const start = changes.findLastIndex(({ type }) => type === 'full');
    const whole = changes[start]?.content ?? project.document(project.newestOfAll());
    const parts = changes.slice(start + 1).map(({ content }) => JSON.parse(content).impactedConfig);
    return parts.length === 0
      ? whole
      : JSON.stringify(parts.reduce(applyCommit, JSON.parse(whole)));
  }

  /** Oldest first. */
  private changes({ code }: Project, live: string): StoredChange[] {
    const changes = this.database
      .prepare(
        'SELECT id, type, content FROM live_changes WHERE project_code = ? AND live_code = ? ORDER BY id',
      )
      .all(code, live) as unknown as StoredChange[];
    if (changes.length === 0) {
      throw notFound(`nobody edits project ${code} live`);
    }
    return changes;
  }
}
