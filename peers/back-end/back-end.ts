import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { StoredDatabaseManager } from '#lib/documents/config-document';
import { notFound } from '../failure.ts';
import { MediaFiles } from './media-files.ts';
import { ProjectTables } from './project-tables.ts';
import type { DocumentValues } from './documents.ts';

/** Knows what projects describe. */
interface Descriptions {
  /** The database, or null when there is no such project. */
  schema(code: string): Promise<StoredDatabaseManager | null>;
  /** What the tables hold from the start. */
  documents(code: string): Promise<Record<string, DocumentValues[]>>;
}

export interface BackEndOptions {
  /** Holds the data of every project. Without it, everything goes with the server. */
  folder?: string;
  /** The clock, in milliseconds since 1970. */
  now?: () => number;
  /** For tests: from where keys are counted. Otherwise it is the time, which never comes again. */
  firstKey?: number;
}

/** What the back end holds of one project. */
export interface ProjectData {
  tables: ProjectTables;
  media: MediaFiles;
}

/** The back ends of all projects. */
export class BackEnd {
  private readonly projects: Descriptions;
  private readonly options: BackEndOptions;
  private readonly opened = new Map<string, Promise<ProjectData>>();
  private passingFolder?: Promise<string>;

  constructor(projects: Descriptions, options: BackEndOptions = {}) {
    this.projects = projects;
    this.options = options;
  }

  /** The data of a project, whose tables follow the schema in the project's files. */
  async open(code: string): Promise<ProjectData> {
    const schema = await this.projects.schema(code);
    if (!schema) {
      throw notFound(`there is no project ${code}`);
    }
    const data =
      this.opened.get(code) ??
      this.create(code, schema).catch((failure) => {
        // As on a full disk: the next request tries again.
        this.opened.delete(code);
        throw failure;
      });
    this.opened.set(code, data);
    const { tables, media } = await data;
    tables.followProject(schema);
    return { tables, media };
  }

  /** Gives the tables of a project what a pushed version needs, and answers whether that worked. */
  async extend(code: string, schema: StoredDatabaseManager): Promise<boolean> {
    try {
      const { tables } = await this.open(code);
      tables.extend(schema);
      return true;
    } catch (failure) {
      console.warn(`\nThe back end of ${code} can't follow: ${(failure as Error).message}`);
      return false;
    }
  }

  async close(): Promise<void> {
    const projects = await Promise.all(this.opened.values());
    projects.forEach(({ tables }) => tables.close());
    if (this.passingFolder) {
      await rm(await this.passingFolder, { recursive: true });
    }
  }

  private async create(code: string, schema: StoredDatabaseManager): Promise<ProjectData> {
    const folder = this.options.folder ?? (await this.getPassingFolder());
    await mkdir(folder, { recursive: true });
    // Whatever a code holds, its files stay in the folder.
    const path = join(folder, encodeURIComponent(code));
    const tables = new ProjectTables(`${path}.sqlite`, this.options.now);
    if (tables.isNew) {
      const documents = await this.projects.documents(code);
      tables.followProject(schema);
      for (const [table, rows] of Object.entries(documents)) {
        rows.forEach((values) => tables.insert(table, values));
      }
    }
    const { now = Date.now, firstKey = now() } = this.options;
    tables.countFrom(firstKey);
    return { tables, media: new MediaFiles(`${path}.media`) };
  }

  private getPassingFolder(): Promise<string> {
    this.passingFolder ??= mkdtemp(join(tmpdir(), 'back-end-'));
    return this.passingFolder;
  }
}
