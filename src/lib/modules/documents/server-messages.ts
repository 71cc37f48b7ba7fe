import type {
  Asset,
  GlobalValue,
  ImpactedConfig,
  Migration,
  ProjectConfiguration,
  Table,
} from '#lib/documents/config-document';

// What designers and players exchange with the configuration server, beside the configuration itself.

/** A project as it is listed. */
export interface ProjectEntry {
  code: string;
  name: string;
  description?: string;
}

/** A text in the cloud database's own form. */
type TextAttribute = { S: string };

/** A project to make, as the cloud database takes it. */
export interface NewProject {
  TableName: 'tavlo-app-project';
  Item: Record<'code' | 'name' | 'description' | 'codeVersion', TextAttribute>;
}

/** What the back end of a project keeps. */
export interface BackEndSchema {
  migrations: Migration[];
  tables: Table[];
  database: string;
}

/** A build of the player library that a project may run. */
export interface CodeVersion {
  id: string;
  /** Sorts the newest last. */
  version: string;
  name: string;
}

/** A named entry point by which players load the project. */
export interface ProjectTag {
  id: string;
  projectCode: string;
  displayName: string;
  /** The name that players ask for. */
  technicalName: string;
  codeVersionId: string;
  /**
   * A commit, or the name of a branch for a tag that follows it. Null for a tag that delivers what was saved
   * last, to whichever branch.
   */
  configCommitId: string | null;
  databaseInstanceName: string;
  globalValues: GlobalValue[];
}

/** Leads players that ask for one project and tag to a tag of another project. */
export interface Redirection {
  id: string;
  simulatedProjectName: string;
  /** The first and the last version of the application that it holds for. */
  startVersion: number;
  endVersion: number;
  simulatedProjectCode: string;
  simulatedProjectTagName: string;
  redirectToProjectCode: string;
  redirectToTagId: string;
  redirectToTagName: string;
}

/** "user" for a version that was saved by hand, "auto" for one that the server saved by itself. */
export type SavedVersionType = 'user' | 'auto';

/** A version to go back to, as it is listed. */
export interface SavedConfigVersion {
  id: string;
  name: string;
  description?: string;
  date: string;
  /** The id of the project tag that delivers it. */
  tag?: string | null;
}

/** A version that a designer saves by hand. */
export interface ConfigVersionToSave {
  config: ProjectConfiguration;
  type: 'user';
  versionName: string;
  versionDescription?: string;
  branchName?: string;
}

/** A commit of a branch, as it is listed. */
export interface CommitEntry {
  commitId: string;
  message: string;
  notes: string;
}

/** An edit as the designer records it. */
export interface PushedCommit {
  /** Tells it from another one that changes the same. */
  id?: string;
  impactedConfig: ImpactedConfig;
  message?: string;
}

/** Edits for a branch, in the order in which they were made. */
export interface Push {
  commits: PushedCommit[];
  groupNote?: string;
  /** The newest commit of the branch when the edits were made. */
  baseCommitId?: string;
}

export interface PushReply {
  body: {
    /** The newest commit of the branch. */
    commitId?: string;
    /** The back end has the tables of the pushed settings by now. */
    backEndFollows?: boolean;
  };
}

/** An edit of the live slot. */
export type LiveChange =
  | { type: 'full'; configRaw: ProjectConfiguration }
  | { type: 'part'; commit: { impactedConfig: ImpactedConfig } };

/** A media file of the project, as it is listed. */
export interface ServerAsset extends Omit<Asset, 'name'> {
  id: string;
  /** Its address. */
  serverUr: string;
}

/** A media file that a designer adds. */
export interface SentAsset {
  id: string;
  /** In Base64. */
  file: string;
  contentType: string;
  extension: string;
}

/** How far the tests of a project have come, as the cloud's build service tells it. */
export interface TestBuild {
  /** The name of the build project and the build's own id, joined by ":". */
  id: string;
  buildStatus: string;
  currentPhase: string;
}

/** What the server started for a launch of the tests. */
export interface TestRun {
  instance?: { Tags?: { Key: string; Value: string }[] };
  /** The newest that is known. */
  build?: TestBuild;
}
