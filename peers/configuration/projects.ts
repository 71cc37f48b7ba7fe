/*
 * Joins two sources of projects: folders, read through ProjectFiles, and rows of the projects
 * table. `schema` and `find` ask the folder first, so it wins over a row with the same code.
 * `find` hands out a Project that works on the shared Commits, and for a folder it first records
 * the folder's present document there, so even a plain lookup writes.
 */
import type { DatabaseSync } from 'node:sqlite';
import type { StoredDatabaseManager } from '#lib/documents/config-document';
import type { ProjectEntry } from '#lib/documents/server-messages';
import { conflict, notFound } from '../failure.ts';
import type { Commits } from './commits.ts';
import type { ProjectFiles } from './project-files.ts';
import { mainBranch, Project } from './project.ts';

export interface CreatedProject extends Required<ProjectEntry> {
  codeVersionId: string;
}

/** Every project: those with a folder, and those that designers made. */
export class Projects {
  private readonly database: DatabaseSync;
  private readonly files: ProjectFiles;
  private readonly commits: Commits;

  constructor(database: DatabaseSync, files: ProjectFiles, commits: Commits) {
    this.database = database;
    this.files = files;
    this.commits = commits;
  }

  async list(): Promise<ProjectEntry[]> {
    const codes = await this.files.codes();
    const inFolders = await Promise.all(codes.map((code) => this.files.read(code)));
    const made = this.database.prepare('SELECT code, name, description FROM projects').all();
    // A code whose folder reads as nothing gives an empty array, which flatMap drops, so it is
    // left out of the list rather than listed blank.
    return [
      ...inFolders.flatMap((project) =>
        project ? [{ code: project.code, name: project.name, description: '' }] : [],
      ),
      ...made.map((row) => ({ ...row }) as unknown as ProjectEntry),
    ];
  }

  /**
   * The row is asked for first, so the folders are only listed when the table has no such code.
   */
  async has(code: string): Promise<boolean> {
    const isMade = this.database.prepare('SELECT 1 FROM projects WHERE code = ?').get(code);
    return !!isMade || (await this.files.codes()).includes(code);
  }

  /** The database that a project's folder describes, none for a made project, or null when there is no project. */
  async schema(code: string): Promise<StoredDatabaseManager | null> {
    const inFolder = await this.files.schema(code);
    return inFolder ?? ((await this.has(code)) ? {} : null);
  }

  documents(code: string): Promise<Record<string, Record<string, unknown>[]>> {
    return this.files.documents(code);
  }

  /** Fails for an unknown code. */
  async find(code: string): Promise<Project> {
    const inFolder = await this.files.read(code);
    if (inFolder) {
      // The order matters: the commit is added with the branch's newest one at hand, and the
      // branch can only move to the id that this answers. After that, the newest commit of the
      // main branch holds what the folder says now.
      const { name, tags, branches, document } = inFolder;
      const newest = this.commits.newest(code, mainBranch);
      const commitId = this.commits.add(code, newest, { document, message: 'Edited files' });
      this.commits.setNewest(code, mainBranch, commitId);
      return new Project(this.commits, { code, name, tags, branches, hasFolder: true });
    }
    const made = this.database.prepare('SELECT name FROM projects WHERE code = ?').get(code);
    if (!made) {
      throw notFound(`there is no project ${code}`);
    }
    return new Project(this.commits, { code, name: String(made['name']) });
  }

  /** A project may be made again until it has its first configuration, since that comes in a second request. */
  async create({ code, name, description, codeVersionId }: CreatedProject): Promise<void> {
    // A row alone does not make a code taken. Only a folder or a commit on the main branch does,
    // so a second request before the first configuration still gets through.
    const isTaken =
      (await this.files.codes()).includes(code) || this.commits.newest(code, mainBranch);
    if (isTaken) {
      throw conflict(`there is a project ${code} already`);
    }
    // A repeat that conflicts with the former row replaces it instead of failing. The values go in
    // without column names, so their order has to match that of the table.
    this.database
      .prepare('INSERT OR REPLACE INTO projects VALUES (?, ?, ?, ?)')
      .run(code, name, description, codeVersionId);
  }
}
