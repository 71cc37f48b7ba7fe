import { inject, Injectable } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';
import { whenIdle } from '#lib/shared/utils/when-idle';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { LoadingSettingsStore } from '#variant/config-management/loading/settings/loading-settings-store';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { platform } from '#platform';
import { hideSecrets, restoreSecrets } from './hidden-state';
import type { HiddenValue } from './hidden-state';
import type { Commit, GitSettings, LoadingRecord, SavedState } from './loading-settings';
import { changeNextLoading, readNextLoading } from './next-loading';
import type { Redirection } from './next-loading';
import { leaveOutSharedFlows, shareFlows } from './shared-flows';

/** What a reload request changes of the loads to come. */
export type ReloadRecordKind =
  | 'permanentRedirection'
  | 'nextLoadCommitRedirection'
  | 'nextLoadTagRedirection'
  | 'nextLoadConfigRedirection'
  | 'nextLoadLiveRedirection';

/** Keeps what loading remembers: cached configurations, redirections, the saved state, the designer's commits. */
@Injectable({ providedIn: 'root' })
export class ConfigLocalStorageService implements OnDestroy {
  static readonly configStorageKey = 'localStorageConfig';
  static readonly savedStateStorageKey = 'localStorageState';
  static readonly gitStorageKey = 'localStorageGit';

  private readonly accessStore = inject(AccessStoreService);
  private readonly updateStore = inject(UpdateStoreService);
  private readonly settingsStore = inject(LoadingSettingsStore);
  private loadingCodeMode?: string;
  private checkedState?: { text: string | null; isAvailable: boolean };
  private unsavedState?: SavedState;
  private readonly saveUnsavedState = () => {
    const state = this.unsavedState;
    this.unsavedState = undefined;
    try {
      if (state) {
        this.saveState(state);
      }
    } catch (failure) {
      console.error('Error in current app state save', failure);
    }
  };

  constructor() {
    document.addEventListener('visibilitychange', this.saveUnsavedState);
  }

  ngOnDestroy(): void {
    document.removeEventListener('visibilitychange', this.saveUnsavedState);
    this.saveUnsavedState();
  }

  static getNextLoadingLaunchLive(): boolean {
    return readNextLoading()?.launchLive ?? false;
  }

  static setNextLoadingLaunchLive(launchLive: boolean): void {
    changeNextLoading({ launchLive });
  }

  static getRedirectTo(): Redirection | null {
    return readNextLoading()?.redirecTo ?? null;
  }

  static setRedirectTo(redirecTo: Redirection | null): void {
    changeNextLoading({ redirecTo });
  }

  /** What the next load fetches. */
  getReloadMode(): Redirection {
    const permanent = this.settingsStore.read().loading?.permanentRedirection;
    if (permanent) {
      return { type: 'prod', projectCode: permanent.code, tag: permanent.tag };
    }
    const redirection = ConfigLocalStorageService.getRedirectTo();
    if (redirection) {
      console.log('next loading redirection', redirection);
      return redirection;
    }
    const { defaultProjectCode, defaultProjectTag } = EnvironmentLoader.env;
    if (!defaultProjectCode) {
      throw new Error('default config code should be defined in project.json');
    }
    return { type: 'prod', projectCode: defaultProjectCode, tag: defaultProjectTag ?? '' };
  }

  /** Records a reload request. Fails, and changes nothing, when its arguments do not go together. */
  saveReloadConfig(
    kind: ReloadRecordKind,
    code: string | null = null,
    tag: string | null = null,
    commitId: string | null = null,
    restore = false,
    permanentCode: string | null = null,
    permanentTag: string | null = null,
  ): void {
    if (permanentCode !== null && code !== null) {
      throw new Error('cannot have a permanentRedirection AND a redirection for next loading');
    }
    if (permanentCode !== null && restore) {
      throw new Error('cannot have a permanentRedirection AND a current state restoring');
    }
    if (restore && code === null) {
      throw new Error('cannot have a current state restoring whithout a redirection code');
    }
    if (kind === 'permanentRedirection' && permanentCode) {
      const permanentRedirection = { code: permanentCode, tag: permanentTag ?? '' };
      this.changeLoading({ permanentRedirection });
      return;
    }
    if (!code || !tag) {
      console.error(`Code and tag have to be defined. code: ${code}, tag ${tag}`);
      throw new Error('Code and tag have to be defined');
    }
    const redirecTo = createRedirection(kind, code, tag, commitId);
    changeNextLoading({ restoreFromCurrentState: restore, ...(redirecTo && { redirecTo }) });
  }

  /** The one-load redirection as the designer names it, where "_CONFIG" stands for the edited branch. */
  getRedirectToCodeAndTag(): { code: string; tag: string } | null {
    const redirection = ConfigLocalStorageService.getRedirectTo();
    if (!redirection) {
      return null;
    }
    switch (redirection.type) {
      case 'config':
        return { code: redirection.projectCode, tag: '_CONFIG' };
      case 'prod':
        return { code: redirection.projectCode, tag: redirection.tag };
      default:
        throw new Error(`redirectTo.type should be 'config' or 'prod', ${redirection.type} given`);
    }
  }

  /** Ends what was recorded for one load, which has served it. */
  applyNextLoad(): void {
    changeNextLoading({ redirecTo: null, keepsVersion: false });
  }

  nextLoadingRestoreFromCurrentState(restoreFromCurrentState: boolean): void {
    changeNextLoading({ restoreFromCurrentState });
  }

  restoreFromCurrentStatePossible(): boolean {
    const nextLoading = readNextLoading();
    console.log('restoreFromCurrentStatePossible', nextLoading);
    return !!nextLoading?.restoreFromCurrentState && this.savedStateAvailable();
  }

  getLsConfigInfo(projectCode: string, tag: string): ConfigInfo | null {
    const { configsInfos } = this.settingsStore.read();
    if (!configsInfos) {
      console.log('no configInfo available on localStorage');
      return null;
    }
    const info = configsInfos[cacheKey(projectCode, tag)];
    if (!info) {
      console.log(
        `Config info ${projectCode}/${tag} not available in localStorage`,
        Object.keys(configsInfos),
      );
      return null;
    }
    return Clone.deepCloneNoFunctions(info);
  }

  getLsConfig(projectCode: string, tag: string): ConfigVersion | null {
    const version = this.settingsStore.read().configs?.[cacheKey(projectCode, tag)];
    return version ? Clone.deepCloneNoFunctions(version) : null;
  }

  /** Whether some version is cached, current or not. */
  hasConfig(projectCode: string, tag: string): boolean {
    return !!this.settingsStore.read().configs?.[cacheKey(projectCode, tag)];
  }

  /** Whether the cached version is the one that the information names. */
  isConfigCurrent({ projectCode, tag, configCommitId, lastLiveId }: ConfigInfo): boolean {
    const version = this.settingsStore.read().configs?.[cacheKey(projectCode, tag)];
    // A damaged version has to be fetched again.
    const isWhole = Array.isArray(version?.configRaw?.pages);
    return !lastLiveId && !!configCommitId && version?.configCommitId === configCommitId && isWhole;
  }

  /** A server may answer with another project or tag than it was asked for. Both then lead to the answer. */
  setConfigInfo(info: ConfigInfo, asked = { projectCode: info.projectCode, tag: info.tag }): void {
    const keys = [asked, info].map(({ projectCode, tag }) => cacheKey(projectCode, tag));
    const { configsInfos = {} } = this.settingsStore.read();
    const text = JSON.stringify(info);
    const newest = Object.keys(configsInfos).slice(-new Set(keys).size);
    // Most loads bring nothing new, and writing takes time.
    if (keys.every((key) => newest.includes(key) && JSON.stringify(configsInfos[key]) === text)) {
      return;
    }
    this.settingsStore.change((settings) => {
      settings.configsInfos ??= {};
      for (const key of keys) {
        delete settings.configsInfos[key];
        settings.configsInfos[key] = JSON.parse(text) as ConfigInfo;
      }
    });
  }

  setConfig(projectCode: string, tag: string, version: ConfigVersion): void {
    const kept = Clone.deepCloneNoFunctions(version);
    this.settingsStore.change((settings) => {
      settings.configs ??= {};
      settings.configs[cacheKey(projectCode, tag)] = kept;
    });
  }

  /** Makes the next load of the project and tag download again. */
  deleteConfig(projectCode: string, tag: string): void {
    const key = cacheKey(projectCode, tag);
    this.settingsStore.change(({ configs, configsInfos }) => {
      delete configs?.[key];
      delete configsInfos?.[key];
    });
  }

  /** The state that this tab saved last. At first it is that of any. */
  getSavedState(): SavedState {
    this.saveUnsavedState();
    const key = ConfigLocalStorageService.savedStateStorageKey;
    const own = this.accessStore.getConfigData<SavedState>(key, 'static');
    const state = structuredClone(own ?? this.readSetting<SavedState>(key));
    const hidden = platform.secureStore.get(key);
    if (state && hidden) {
      restoreSecrets(state, JSON.parse(hidden) as HiddenValue[]);
    }
    return shareFlows(
      state ?? {
        projectCode: null,
        projectTag: null,
        pageData: null,
        nonPersistedStoreData: null,
        flows: null,
        history: null,
        databaseName: null,
      },
    );
  }

  /**
   * Saves the state when the page rests, since the user waits for the page and not for this. It is saved
   * earlier when somebody asks for it, or when the page is hidden or left.
   */
  saveStateSoon(state: SavedState): void {
    this.unsavedState = state;
    whenIdle(this.saveUnsavedState);
  }

  /** What users typed in secret goes into the secure store, which a browser forgets with the page. */
  saveState(state: SavedState): void {
    const key = ConfigLocalStorageService.savedStateStorageKey;
    const { open, hidden } = hideSecrets(leaveOutSharedFlows(state));
    if (hidden.length > 0) {
      platform.secureStore.set(key, JSON.stringify(hidden));
    } else if (platform.secureStore.get(key) !== null) {
      platform.secureStore.remove(key);
    }
    this.updateStore.setConfigData(key, open, true);
  }

  savedStateAvailable(): boolean {
    this.saveUnsavedState();
    // Templates ask at each refresh, so the state is read again only when it has changed.
    const text = platform.settings.get(ConfigLocalStorageService.savedStateStorageKey);
    if (text !== this.checkedState?.text) {
      const isAvailable = !!this.getSavedState().pageData?.currentRoute;
      this.checkedState = { text, isAvailable };
    }
    return this.checkedState.isAvailable;
  }

  getLoading(): LoadingRecord {
    const { loading } = this.settingsStore.read();
    if (!loading) {
      throw new Error('loading not defined');
    }
    return { ...loading };
  }

  /** The switch of the project picker that makes a phone follow the designer's edits. */
  setLiveMode(liveMode: unknown): void {
    this.changeLoading({ liveMode: !!liveMode });
  }

  getLiveMode(): boolean {
    return this.settingsStore.read().loading?.liveMode ?? false;
  }

  /** The shell applies the mode when it starts or reloads. */
  setLoadingCodeMode(distanceCodeMode: string): void {
    this.changeLoading({ distanceCodeMode });
  }

  /** The mode under which the application runs, whatever was chosen since it started. */
  getLoadingCodeMode(): string {
    this.loadingCodeMode ??=
      this.settingsStore.read().loading?.distanceCodeMode ||
      EnvironmentLoader.env.defaultLoadingCodeMode;
    return this.loadingCodeMode;
  }

  saveCurrentGitBranch(projectCode: string, branch: string): void {
    const git = this.readGit();
    git.currentGitBranch[projectCode] = branch;
    this.writeGit(git);
    sessionStorage[`branch-${projectCode}`] = branch;
  }

  /** The branch that this tab works on. Another one begins with what was chosen last in any. */
  getCurrentGitBranch(projectCode: string): string {
    const own = sessionStorage[`branch-${projectCode}`] as string | undefined;
    return own ?? this.readGit().currentGitBranch[projectCode] ?? 'master';
  }

  /** The commits that lie among the settings, oldest first. The designer keeps newer ones elsewhere. */
  getCommits(projectCode: string, branch: string): Commit[] {
    return this.getAllCommits()
      .filter((each) => each.projectCode === projectCode && each.branch === branch)
      .map(({ commit }) => commit);
  }

  getAllCommits(): { projectCode: string; branch: string; commit: Commit }[] {
    return Object.entries(this.readGit().notPushedCommits).flatMap(([projectCode, project]) =>
      Object.entries(project.notPushedCommits ?? {}).flatMap(([branch, commits]) =>
        commits.map((commit) => ({ projectCode, branch, commit })),
      ),
    );
  }

  removeAllCommits(): void {
    this.writeGit({ ...this.readGit(), notPushedCommits: {} });
  }

  private changeLoading(change: LoadingRecord): void {
    this.settingsStore.change((settings) => {
      settings.loading = { ...settings.loading, ...change };
    });
  }

  private readGit(): GitSettings {
    const git = this.readSetting<Partial<GitSettings>>(ConfigLocalStorageService.gitStorageKey);
    return {
      currentGitBranch: git?.currentGitBranch ?? {},
      notPushedCommits: git?.notPushedCommits ?? {},
    };
  }

  private writeGit(git: GitSettings): void {
    this.updateStore.setConfigData(ConfigLocalStorageService.gitStorageKey, git, true);
  }

  private readSetting<Value>(key: string): Value | null {
    try {
      return this.accessStore.getConfigData<Value>(key, 'static', true) ?? null;
    } catch (failure) {
      console.error(`The setting ${key} is not readable`, failure);
      return null;
    }
  }
}

function cacheKey(projectCode: string, tag: string): string {
  return `${projectCode}-${tag}`;
}

function createRedirection(
  kind: ReloadRecordKind,
  projectCode: string,
  tag: string,
  commitId: string | null,
): Redirection | null {
  switch (kind) {
    case 'nextLoadCommitRedirection':
      return commitId ? { type: 'specificCommit', projectCode, commitId } : null;
    case 'nextLoadTagRedirection':
      return { type: 'prod', projectCode, tag };
    case 'nextLoadConfigRedirection':
      return { type: 'config', projectCode };
    case 'nextLoadLiveRedirection':
      return { type: 'live', projectCode, liveCode: StaticOnlineConfig.liveCode };
    default:
      return null;
  }
}
