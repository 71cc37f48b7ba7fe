import { Injectable, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { EDITED_TAG } from '#lib/config-management/model/state/edited-tag';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';
import { LoadingSettingsStore } from '#variant/config-management/loading/settings/loading-settings-store';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { changeLoading } from './change-loading';
import {
  findInfo,
  findVersion,
  forgetVersion,
  isCurrent,
  keepInfo,
  keepVersion,
} from './configuration-cache';
import {
  findBranch,
  findCommits,
  listCommits,
  removeCommits,
  saveBranch,
} from './designer-settings';
import { SETTINGS_KEY } from './loading-settings-store.common';
import type { Commit, GitSettings, LoadingRecord, SavedState } from './loading-settings';
import { changeNextLoading, readNextLoading } from './next-loading';
import type { LoadTarget } from './next-loading';
import { recordReload } from './reload-request';
import type { ReloadRequest } from './reload-request';
import { SAVED_STATE_KEY, SavedStateKeeper } from './saved-state';
import { StoredSetting } from './stored-setting';

/** What loading remembers, by the names that everybody calls. Each part has a file of its own. */
@Injectable({ providedIn: 'root' })
export class ConfigLocalStorageService implements OnDestroy {
  static readonly configStorageKey = SETTINGS_KEY;
  static readonly savedStateStorageKey = SAVED_STATE_KEY;
  static readonly gitStorageKey = 'localStorageGit';

  private readonly store = inject(LoadingSettingsStore);
  private readonly state = new SavedStateKeeper();
  private readonly git = new StoredSetting<Partial<GitSettings>>(
    ConfigLocalStorageService.gitStorageKey,
  );
  private loadingCodeMode?: string;

  ngOnDestroy(): void {
    this.state.end();
  }

  static getNextLoadingLaunchLive(): boolean {
    return readNextLoading()?.launchLive ?? false;
  }

  static setNextLoadingLaunchLive(launchLive: boolean): void {
    changeNextLoading({ launchLive });
  }

  static getRedirectTo(): LoadTarget | null {
    return readNextLoading()?.redirecTo ?? null;
  }

  static setRedirectTo(redirecTo: LoadTarget | null): void {
    changeNextLoading({ redirecTo });
  }

  /** What the next load fetches. */
  getReloadMode(): LoadTarget {
    const permanent = this.store.read().loading?.permanentRedirection;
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
  saveReloadConfig(...request: ReloadRequest): void {
    recordReload(this.store, request);
  }

  /** The one-load redirection as the designer names it, where "_CONFIG" stands for the edited branch. */
  getRedirectToCodeAndTag(): { code: string; tag: string } | null {
    const redirection = ConfigLocalStorageService.getRedirectTo();
    if (!redirection) {
      return null;
    }
    switch (redirection.type) {
      case 'config':
        return { code: redirection.projectCode, tag: EDITED_TAG };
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
    return findInfo(this.store, projectCode, tag);
  }

  getLsConfig(projectCode: string, tag: string): ConfigVersion | null {
    return Clone.deepCloneNoFunctions(findVersion(this.store, projectCode, tag) ?? null);
  }

  /** Whether some version is cached, current or not. */
  hasConfig(projectCode: string, tag: string): boolean {
    return !!findVersion(this.store, projectCode, tag);
  }

  /** Whether the cached version is the one that the information names. */
  isConfigCurrent(info: ConfigInfo): boolean {
    return isCurrent(this.store, info);
  }

  /** A server may answer with another project or tag than it was asked for. Both then lead to the answer. */
  setConfigInfo(info: ConfigInfo, asked: Pick<ConfigInfo, 'projectCode' | 'tag'> = info): void {
    keepInfo(this.store, info, asked);
  }

  setConfig(projectCode: string, tag: string, version: ConfigVersion): void {
    keepVersion(this.store, projectCode, tag, version);
  }

  /** Makes the next load of the project and tag download again. */
  deleteConfig(projectCode: string, tag: string): void {
    forgetVersion(this.store, projectCode, tag);
  }

  /** The state that this tab saved last. At first it is that of any. */
  getSavedState(): SavedState {
    return this.state.get();
  }

  /**
   * Saves the state when the page rests, since the user waits for the page and not for this. It is saved
   * earlier when somebody asks for it, or when the page is hidden or left.
   */
  saveStateSoon(state: SavedState): void {
    this.state.saveSoon(state);
  }

  saveState(state: SavedState): void {
    this.state.save(state);
  }

  savedStateAvailable(): boolean {
    return this.state.isAvailable();
  }

  isStateOfThisRun(): boolean {
    return this.state.isOfThisRun();
  }

  getLoading(): LoadingRecord {
    const { loading } = this.store.read();
    if (!loading) {
      throw new Error('loading not defined');
    }
    return { ...loading };
  }

  /** The switch of the project picker that makes a phone follow the designer's edits. */
  setLiveMode(liveMode: unknown): void {
    changeLoading(this.store, { liveMode: !!liveMode });
  }

  getLiveMode(): boolean {
    return this.store.read().loading?.liveMode ?? false;
  }

  /** The shell applies the mode when it starts or reloads. */
  setLoadingCodeMode(distanceCodeMode: string): void {
    changeLoading(this.store, { distanceCodeMode });
  }

  /** The mode under which the application runs, whatever was chosen since it started. */
  getLoadingCodeMode(): string {
    return (this.loadingCodeMode ??=
      this.store.read().loading?.distanceCodeMode || EnvironmentLoader.env.defaultLoadingCodeMode);
  }

  saveCurrentGitBranch(projectCode: string, branch: string): void {
    saveBranch(this.git, projectCode, branch);
  }

  /** The branch that this tab works on. Another one begins with what was chosen last in any. */
  getCurrentGitBranch(projectCode: string): string {
    return findBranch(this.git, projectCode);
  }

  /** The commits that lie among the settings, oldest first. The designer keeps newer ones elsewhere. */
  getCommits(projectCode: string, branch: string): Commit[] {
    return findCommits(this.git, projectCode, branch);
  }

  getAllCommits(): { projectCode: string; branch: string; commit: Commit }[] {
    return listCommits(this.git);
  }

  removeAllCommits(): void {
    removeCommits(this.git);
  }
}
