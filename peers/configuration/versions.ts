import type { DatabaseSync } from 'node:sqlite';
import { notFound, RequestFailure } from '../failure.ts';
import { ProjectFiles } from './project-files.ts';
import type { Project } from './project-files.ts';

/** The main branch: it follows the project's files. */
const mainBranch = 'master';

/** What the player asks first: which version a tag, a branch or a live slot holds. */
export interface ConfigurationInformation {
  projectCode: string;
  tag: string;
  name: string;
  configCommitId: string;
  globalValues: { key: string; value: string }[];
  databaseInstanceName: string;
  projectCodeVersion: CodeVersion;
  lastLiveId?: string;
  beforeLastLiveId?: string;
}

/** Which build of the player library a project needs, and where its packages are. */
export interface CodeVersion {
  versionCodeId: string;
  versionCodeName: string;
  androidFile: string;
  iosFile: string;
  webFileConfig: string;
  webFileNoConfig: string;
}

/** The versions of every project's configuration. */
export class ConfigurationVersions {
  private readonly database: DatabaseSync;
  private readonly files: ProjectFiles;

  constructor(database: DatabaseSync, files: ProjectFiles) {
    this.database = database;
    this.files = files;
  }

  async byTag(code: string, tag: string): Promise<ConfigurationInformation> {
    const project = await this.project(code);
    if (!Object.hasOwn(project.tags, tag)) {
      throw notFound(`project ${code} has no tag ${tag}`);
    }
    return this.describe(project, tag, project.commitId);
  }

  async byBranch(code: string, branch: string): Promise<ConfigurationInformation> {
    const project = await this.project(code);
    const commitId = branch === mainBranch ? project.commitId : this.branchCommit(code, branch);
    if (!commitId) {
      throw new RequestFailure(
        400,
        'BranchDoesNotExistException',
        `project ${code} has no branch ${branch}`,
      );
    }
    return this.describe(project, branch, commitId);
  }

  async byLiveCode(code: string, liveCode: string): Promise<ConfigurationInformation> {
    const project = await this.project(code);
    const changes = this.database
      .prepare(
        'SELECT id FROM live_changes WHERE project_code = ? AND live_code = ? ORDER BY id DESC LIMIT 2',
      )
      .all(code, liveCode);
    if (changes.length === 0) {
      throw notFound(`nobody edits project ${code} live`);
    }
    return {
      ...this.describe(project, liveCode, ''),
      lastLiveId: String(changes[0]['id']),
      beforeLastLiveId: changes[1] ? String(changes[1]['id']) : undefined,
    };
  }

  /** The configuration version of a commit, as JSON text. */
  async version(code: string, commitId: string): Promise<string> {
    const project = await this.project(code);
    const row = this.database
      .prepare('SELECT document FROM versions WHERE project_code = ? AND commit_id = ?')
      .get(code, commitId);
    if (!row) {
      throw notFound(`project ${code} has no commit ${commitId}`);
    }
    const head = JSON.stringify({
      projectCode: code,
      tag: '',
      name: project.name,
      configCommitId: commitId,
    });
    return `${head.slice(0, -1)},"configRaw":${row['document']}}`;
  }

  async codeVersion(code: string): Promise<CodeVersion> {
    await this.project(code);
    return currentCodeVersion;
  }

  private async project(code: string): Promise<Project> {
    const project = await this.files.read(code);
    if (!project) {
      throw notFound(`there is no project ${code}`);
    }
    this.database
      .prepare('INSERT OR IGNORE INTO versions VALUES (?, ?, ?, ?)')
      .run(code, project.commitId, project.document, new Date().toISOString());
    return project;
  }

  private branchCommit(code: string, branch: string): string | undefined {
    const row = this.database
      .prepare('SELECT commit_id FROM branches WHERE project_code = ? AND name = ?')
      .get(code, branch);
    return row?.['commit_id'] as string | undefined;
  }

  /** A branch and a live slot go by their own name in place of a tag, with the settings of the first tag. */
  private describe(project: Project, tag: string, commitId: string): ConfigurationInformation {
    const settings = project.tags[tag] ?? Object.values(project.tags)[0] ?? {};
    return {
      projectCode: project.code,
      tag,
      name: project.name,
      configCommitId: commitId,
      globalValues: settings.globalValues ?? [],
      databaseInstanceName: settings.databaseInstanceName ?? tag,
      projectCodeVersion: currentCodeVersion,
    };
  }
}

// No packages are published yet: each build runs the library that it carries.
const currentCodeVersion: CodeVersion = {
  versionCodeId: 'carried',
  versionCodeName: 'carried by the application',
  androidFile: '',
  iosFile: '',
  webFileConfig: '',
  webFileNoConfig: '',
};
