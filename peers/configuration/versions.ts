/*
 * Answers which configuration version belongs to a tag, a branch or a live slot, and hands out a
 * commit's version as JSON text. The descriptions for tags and branches carry a commit id, which
 * together with the project code leads to the document. Since a redirected tag keeps the code that
 * was asked for, the document is looked up in the projects behind its redirections too. Nothing is
 * remembered between calls; each one reads the sources given to the constructor.
 */
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import type { ProjectTag } from '#lib/documents/server-messages';
import { notFound } from '../failure.ts';
import type { CodeVersions } from './code-versions.ts';
import type { LiveSlots } from './live-slots.ts';
import type { ProjectFiles } from './project-files.ts';
import type { Project } from './project.ts';
import type { Projects } from './projects.ts';
import type { Redirections } from './redirections.ts';
import type { Tags } from './tags.ts';

/** What the player asks first: which version a tag, a branch or a live slot holds. This server tells it all. */
export type ConfigurationInformation = ConfigInfo &
  Required<Omit<ConfigInfo, 'lastLiveId' | 'beforeLastLiveId' | 'faults'>>;

interface Sources {
  files: ProjectFiles;
  projects: Projects;
  liveSlots: LiveSlots;
  tags: Tags;
  redirections: Redirections;
  codeVersions: CodeVersions;
}

/** The versions of every project's configuration, as players ask for them. */
export class ConfigurationVersions {
  private readonly sources: Sources;

  constructor(sources: Sources) {
    this.sources = sources;
  }

  async byTag(code: string, name: string, appVersion: number): Promise<ConfigurationInformation> {
    const { projects, redirections, tags } = this.sources;
    const redirection = redirections.find(code, name, appVersion);
    if (!redirection) {
      const project = await projects.find(code);
      return this.deliver(project, tags.byName(project, name));
    }
    const target = await projects.find(redirection.redirectToProjectCode);
    // The order matters: the three fields after the spread replace those of the target. When A
    // leads to B, the answer says project A, but its commit id, global values and code version are
    // B's.
    return {
      ...this.deliver(target, tags.byId(target, redirection.redirectToTagId)),
      name: redirection.simulatedProjectName,
      // Under the names that it asked for, a device finds the version again without a network.
      projectCode: code,
      tag: name,
    };
  }

  async byBranch(code: string, branch: string): Promise<ConfigurationInformation> {
    const project = await this.sources.projects.find(code);
    const configCommitId = project.newest(branch);
    // The fields after the spread win: the branch name gives way to the fixed tag, and the empty
    // commit id to the newest commit of the branch.
    return { ...this.describeEdited(project, branch), tag: '_CONFIG', configCommitId };
  }

  async byLiveCode(code: string, liveCode: string): Promise<ConfigurationInformation> {
    const { projects, liveSlots } = this.sources;
    const project = await projects.find(code);
    const [last, beforeLast] = liveSlots.newestIds(project, liveCode);
    if (last === undefined) {
      throw notFound(`nobody edits project ${code} live`);
    }
    // The commit id stays empty here, as describeEdited leaves it; the live ids tell the state
    // instead. With a single change in the slot, beforeLastLiveId is undefined.
    return {
      ...this.describeEdited(project, liveCode),
      lastLiveId: String(last),
      beforeLastLiveId: beforeLast === undefined ? undefined : String(beforeLast),
    };
  }

  /** The configuration version of a commit, as JSON text. */
  async version(code: string, commitId: string): Promise<string> {
    const owners = await this.owners(code);
    // There is at least one owner, because a code without redirections stands for itself. If none
    // has the commit, the first one is asked for it nevertheless.
    const owner = owners.find((project) => project.hasCommit(commitId)) ?? owners[0];
    const document = owner.document(commitId);
    const version: Omit<ConfigVersion, 'configRaw'> = {
      projectCode: code,
      tag: '',
      name: owner.name,
      configCommitId: commitId,
    };
    const head = JSON.stringify(version);
    const olderStyles = JSON.stringify(await this.sources.files.olderStyles(owner.code));
    const css = olderStyles ? `,"css":${olderStyles}` : '';
    // The document is JSON text already, so it is put in as it is, without being parsed. The slice
    // takes the closing brace off the head, {"projectCode":"A"} becoming {"projectCode":"A", and
    // the last brace closes the whole again. Without older styles, stringify gives undefined and
    // "css" is left out.
    return `${head.slice(0, -1)},"configRaw":${document}${css}}`;
  }

  /** The projects that players get under a code: its own, and those that redirections lead to. */
  async owners(code: string): Promise<Project[]> {
    const { projects, redirections } = this.sources;
    const targets = redirections.ofSimulated(code).map((each) => each.redirectToProjectCode);
    // A code without redirections is kept even if no such project exists, which leaves the outcome
    // to find. A code with redirections may be a mere name, so it counts only if it is a project.
    // The set then drops targets named twice: B and B give one B.
    const isProject = targets.length === 0 || (await projects.has(code));
    const codes = new Set([...(isProject ? [code] : []), ...targets]);
    return Promise.all([...codes].map((each) => projects.find(each)));
  }

  private deliver(project: Project, tag: ProjectTag): ConfigurationInformation {
    // A tag that names no commit gets the newest of the whole project, so what it delivers moves
    // on with each new commit.
    return {
      projectCode: project.code,
      tag: tag.technicalName,
      name: project.name,
      configCommitId: tag.configCommitId
        ? project.commitOf(tag.configCommitId)
        : project.newestOfAll(),
      globalValues: tag.globalValues,
      databaseInstanceName: tag.databaseInstanceName,
      projectCodeVersion: this.sources.codeVersions.record(tag.codeVersionId),
    };
  }

  /** A branch and a live slot have the settings of the first tag. */
  private describeEdited(project: Project, name: string): ConfigurationInformation {
    // A project may have no tags; then the values are an empty list and the database instance
    // takes the name of the branch or slot.
    const [tag] = this.sources.tags.list(project);
    return {
      projectCode: project.code,
      tag: name,
      name: project.name,
      configCommitId: '',
      globalValues: tag?.globalValues ?? [],
      databaseInstanceName: tag?.databaseInstanceName ?? name,
      projectCodeVersion: this.sources.codeVersions.record(tag?.codeVersionId),
    };
  }
}
