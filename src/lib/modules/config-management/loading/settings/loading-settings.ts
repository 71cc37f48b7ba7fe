import type { FlowData, PageData } from '#lib/config-forms/definitions/context';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import type { PushedCommit } from '#lib/documents/server-messages';
import type { HistoryEntry } from '#lib/dynamic/navigation/back-button.service';

/** The setting "localStorageConfig". The phone's shell may have created it with `loading` alone. */
export interface LoadingSettings {
  /** The last version of each project and tag, by project code and tag joined by "-". */
  configs?: Record<string, ConfigVersion>;
  /** The last information, by the same keys; the one stored last stands last. */
  configsInfos?: Record<string, ConfigInfo>;
  loading?: LoadingRecord;
}

export interface LoadingRecord {
  /** The code package that the shell runs; only the shell reads and writes it. */
  JSCodeUrl?: string | null;
  liveMode?: boolean;
  /** Loaded at every start until another one replaces it. */
  permanentRedirection?: { code: string; tag: string } | null;
  distanceCodeMode?: string;
}

/** The setting "localStorageState": the application as it was when its last page opened. */
export interface SavedState {
  projectCode: string | null;
  projectTag: string | null;
  pageData: Partial<PageData> | null;
  /** Store entries under their full keys. */
  nonPersistedStoreData: Record<string, unknown> | null;
  flows: FlowData | null;
  /** Newest first. */
  history: HistoryEntry[] | null;
  databaseName: string | null;
}

/** The setting "localStorageGit" of the designer. */
export interface GitSettings {
  /** By project code. */
  currentGitBranch: Record<string, string>;
  notPushedCommits: Record<string, ProjectCommits>;
}

export interface ProjectCommits {
  projectCode: string;
  /** By branch, oldest first. */
  notPushedCommits: Record<string, Commit[]>;
}

/** An edit that the designer recorded and has not pushed yet. */
export interface Commit extends PushedCommit {
  branchName: string;
  repository?: string;
}
