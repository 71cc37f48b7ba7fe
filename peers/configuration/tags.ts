/*
 * Lays the rows of the tags table over the tags that a project's folder describes. Every lookup
 * goes through `list`, which merges the two anew, and every change goes through `write`, which
 * touches only the table and never the folder. A row is matched to a folder's tag by id: its
 * content replaces the tag, and a null content hides it.
 */
import type { DatabaseSync } from 'node:sqlite';
import type { ProjectTag } from '#lib/documents/server-messages';
import { conflict, notFound, RequestFailure } from '../failure.ts';
import { mainBranch } from './project.ts';
import type { Project } from './project.ts';

/** The tags that deliver what was pushed last, and so need no commit. */
const edited = ['_CONFIG', '_LIVE'];

/** The tags of the projects: those of a project's folder, and those that designers made or changed. */
export class Tags {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  list(project: Project): ProjectTag[] {
    // A map keeps a key's place when its value is replaced. So a changed tag of the folder stays
    // where it was, and added tags follow in the order of their rows.
    const tags = new Map(tagsOfFolder(project).map((tag) => [tag.id, tag]));
    const rows = this.database
      .prepare('SELECT id, content FROM tags WHERE project_code = ? ORDER BY rowid')
      .all(project.code);
    for (const { id, content } of rows) {
      if (content === null) {
        tags.delete(String(id));
      } else {
        tags.set(String(id), JSON.parse(String(content)) as ProjectTag);
      }
    }
    return [...tags.values()];
  }

  byName(project: Project, technicalName: string): ProjectTag {
    return this.find(project, 'technicalName', technicalName);
  }

  byId(project: Project, id: string): ProjectTag {
    return this.find(project, 'id', id);
  }

  /** Refuses a tag that would lead devices nowhere. */
  save(project: Project, tag: ProjectTag): void {
    const { technicalName, configCommitId } = tag;
    const isEdited = edited.includes(technicalName);
    // Without a commit id the check fails before `commitOf` is asked. The id may also be a branch,
    // as it is for the tags of a folder, so it is resolved before the commit is looked for.
    if (!isEdited && !(configCommitId && project.hasCommit(project.commitOf(configCommitId)))) {
      throw new RequestFailure(
        400,
        'CommitDoesNotExistException',
        `project ${project.code} has no commit ${configCommitId}`,
      );
    }
    // The tag's own id is left out of the search, or no tag could be saved again under its name.
    // Names must be unique because `byName` takes the first match.
    const hasTwin = this.list(project).some(
      (other) => other.technicalName === technicalName && other.id !== tag.id,
    );
    if (hasTwin) {
      throw conflict(`project ${project.code} has a tag ${technicalName} already`);
    }
    // The project's code overrides whatever the sent tag says, so the content agrees with the row
    // that it is stored in.
    this.write(project, tag.id, JSON.stringify({ ...tag, projectCode: project.code }));
  }

  /** Makes a tag deliver another version. */
  deliver(project: Project, id: string, configCommitId: string): void {
    // Goes through `save`, so the new commit is checked as for any other change. The tag's other
    // settings stay.
    this.save(project, { ...this.byId(project, id), configCommitId });
  }

  remove(project: Project, id: string): void {
    // The row stays, with null for its content. Deleting it would bring back a folder's tag of the
    // same id at the next `list`.
    this.write(project, id, null);
  }

  private find(project: Project, field: 'id' | 'technicalName', value: string): ProjectTag {
    const tag = this.list(project).find((each) => each[field] === value);
    if (!tag) {
      throw notFound(
        `Project ${project.code} has no tag ${value} yet. The designer adds it under “Versions de config”`,
      );
    }
    return tag;
  }

  /**
   * An update keeps the row's rowid, so a tag that is saved again does not move to the end of the
   * list.
   */
  private write({ code }: Project, id: string, content: string | null): void {
    this.database
      .prepare(
        `INSERT INTO tags (project_code, id, content) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET content = excluded.content`,
      )
      .run(code, id, content);
  }
}

/**
 * The name serves as the id too, which is how a stored row finds the tag it replaces. A tag "beta"
 * with empty settings gets the id "beta", the main branch, a database instance named "beta" and no
 * global values.
 */
function tagsOfFolder(project: Project): ProjectTag[] {
  return Object.entries(project.tags).map(([name, settings]) => ({
    id: name,
    projectCode: project.code,
    displayName: name,
    technicalName: name,
    codeVersionId: '',
    configCommitId: settings.branch ?? mainBranch,
    databaseInstanceName: settings.databaseInstanceName ?? name,
    globalValues: settings.globalValues ?? [],
  }));
}
