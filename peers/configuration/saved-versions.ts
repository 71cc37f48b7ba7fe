import { randomUUID } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { SavedConfigVersion, SavedVersionType } from '#lib/documents/server-messages';
import { conflict, notFound } from '../failure.ts';
import type { GitTags } from './git-tags.ts';
import { mainBranch } from './project.ts';
import type { Project } from './project.ts';

interface StoredVersion extends Required<SavedConfigVersion> {
  /** Empty when nobody knows from which branch it was saved. */
  branch: string;
  commitId: string;
}

export interface VersionToSave {
  name: string;
  description: string;
  document: string;
  branch?: string;
}

/** Versions to go back to: those saved by hand, and the one before each push. */
export class SavedVersions {
  private readonly database: DatabaseSync;
  private readonly gitTags: GitTags;

  constructor(database: DatabaseSync, gitTags: GitTags) {
    this.database = database;
    this.gitTags = gitTags;
  }

  list({ code }: Project, type: SavedVersionType): SavedConfigVersion[] {
    return this.database
      .prepare(
        `SELECT id, name, description, date, tag_id AS tag FROM saved_versions
         WHERE project_code = ? AND type = ? ORDER BY date DESC, rowid DESC`,
      )
      .all(code, type)
      .map((row) => ({ ...row }) as unknown as SavedConfigVersion);
  }

  find({ code }: Project, id: string): StoredVersion {
    const row = this.database
      .prepare(
        `SELECT id, name, description, date, tag_id AS tag, branch, commit_id AS commitId
         FROM saved_versions WHERE project_code = ? AND id = ?`,
      )
      .get(code, id);
    if (!row) {
      throw notFound(`project ${code} has no saved version ${id}`);
    }
    return row as unknown as StoredVersion;
  }

  /**
   * Saves a version by hand. Who does not say from which branch has just marked that with a git tag of the
   * same name.
   */
  save(
    project: Project,
    { name, description, document, branch = this.gitTags.branchOf(project, name) }: VersionToSave,
  ): SavedConfigVersion {
    const commitId = project.keep(branch ?? mainBranch, { document, message: name });
    // Whoever heard no answer sends the same again.
    const known = this.list(project, 'user').find(
      (version) =>
        version.name === name &&
        version.description === description &&
        this.find(project, version.id).commitId === commitId,
    );
    const version = { name, description, branch: branch ?? '', commitId };
    return known ?? this.add(project, 'user', version);
  }

  /** Keeps the newest version of a branch, which is about to change. */
  keepAutomatically(project: Project, branch: string): void {
    const name = `${branch}, ${new Date().toLocaleString('fr')}`;
    const commitId = project.newest(branch);
    this.add(project, 'auto', { name, description: '', branch, commitId });
  }

  /** Makes the version the newest one of the branch that it was saved from, and answers that branch. */
  restore(project: Project, id: string): string {
    const { name, branch, commitId } = this.find(project, id);
    if (!branch) {
      throw conflict(`nobody knows from which branch "${name}" was saved`);
    }
    const document = project.document(commitId);
    if (document !== project.document(project.newest(branch))) {
      project.requirePushable(branch);
      this.keepAutomatically(project, branch);
      project.commit(branch, { document, message: `Back to ${name}` });
    }
    return branch;
  }

  /** Notes which tag delivers the version; another one that it delivered before loses it. */
  setTag({ code }: Project, id: string, tagId: string): void {
    this.database
      .prepare(
        `UPDATE saved_versions SET tag_id = iif(id = ?1, ?2, NULL)
         WHERE project_code = ?3 AND (id = ?1 OR tag_id = ?2)`,
      )
      .run(id, tagId, code);
  }

  remove({ code }: Project, id: string): void {
    this.database
      .prepare('DELETE FROM saved_versions WHERE project_code = ? AND id = ?')
      .run(code, id);
  }

  private add(
    project: Project,
    type: SavedVersionType,
    version: Pick<StoredVersion, 'name' | 'description' | 'branch' | 'commitId'>,
  ): SavedConfigVersion {
    const { name, description, branch, commitId } = version;
    const id = randomUUID();
    this.database
      .prepare(
        `INSERT INTO saved_versions (project_code, id, type, name, description, date, branch, commit_id)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(project.code, id, type, name, description, new Date().toISOString(), branch, commitId);
    const { date, tag } = this.find(project, id);
    return { id, name, description, date, tag };
  }
}
