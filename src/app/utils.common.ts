import { ENVIRONMENT_SETTING } from '#lib/shared/environment/build-environment';
import type { StoredEnvironment } from '#lib/shared/environment/build-environment';
import type { CodeVersionRecord } from '#lib/documents/config-document';
import { environment } from '../environments/environment';

/** A project and the tag whose code version it runs on. */
export interface ProjectToLoad {
  code: string | undefined;
  tag: string | undefined;
}

/** What the next load takes in place of the default project; lives as long as the process. */
interface NextLoading {
  redirecTo: { projectCode: string; tag?: string } | null;
}

/** The part of the loading settings that the shell reads and writes; the rest stays as it is. */
export interface StoredLoadingSettings {
  configsInfos?: Record<string, { projectCodeVersion?: CodeVersionRecord }>;
  loading?: { JSCodeUrl?: string | null; distanceCodeMode?: string };
}

export const LOADING_SETTINGS = 'localStorageConfig';

/** The shell's view of the application settings. */
export abstract class UtilsCommon {
  static getLocalStoredItem(_key: string): string | null {
    throw new Error('Should be defined in child class');
  }

  static setLocalStoredItem(_key: string, _value: unknown): void {
    throw new Error('Should be defined in child class');
  }

  static getWebLoadingDebugPath(): string | undefined {
    throw new Error('Should be defined in child class');
  }

  /** Stores the environment of this build for the library. */
  static setEnvironment(): void {
    const stored = this.read<StoredEnvironment>(ENVIRONMENT_SETTING);
    this.setLocalStoredItem(ENVIRONMENT_SETTING, { ...stored, environment });
  }

  /** The project whose code version the shell looks up: the one of the next load, else the default one. */
  static getProjectToLoad(): ProjectToLoad {
    const { defaultProjectCode, defaultProjectTag } =
      this.read<StoredEnvironment>(ENVIRONMENT_SETTING)?.environment ?? environment;
    const redirection = this.getRedirectTo();
    return redirection
      ? { code: redirection.projectCode, tag: redirection.tag ?? defaultProjectTag }
      : { code: defaultProjectCode, tag: defaultProjectTag };
  }

  static getRedirectTo(): NextLoading['redirecTo'] {
    return (globalThis as { nextLoading?: NextLoading }).nextLoading?.redirecTo ?? null;
  }

  static getCodeLoadingMode(): string {
    const settings = this.read<StoredLoadingSettings>(LOADING_SETTINGS);
    return settings?.loading?.distanceCodeMode || environment.defaultLoadingCodeMode;
  }

  /** Whether the mode runs code packages in place of the library that the application carries. */
  static runsPackages(mode: string): boolean {
    return mode === 'webLoading' || mode === 'webLoadingDebug';
  }

  /** Records the code package to run. */
  static setJSCodeUrl(path: string): void {
    const settings = this.read<StoredLoadingSettings>(LOADING_SETTINGS);
    if (settings?.loading?.JSCodeUrl === path) {
      // The settings hold whole configurations, and writing them takes time.
      return;
    }
    this.setLocalStoredItem(LOADING_SETTINGS, {
      ...settings,
      loading: { ...settings?.loading, JSCodeUrl: path },
    });
  }

  /** The code package to run in the given code loading mode. */
  static getJSCodeUrl(mode: string): string | undefined {
    if (mode === 'webLoadingDebug') {
      return this.getWebLoadingDebugPath();
    }
    const settings = this.read<StoredLoadingSettings>(LOADING_SETTINGS);
    if (!settings) {
      throw new Error('localStorageConfig should be defined in local storage');
    }
    if (!settings.loading) {
      throw new Error('localStorageConfig.loading should be defined in local storage');
    }
    if (!settings.loading.JSCodeUrl) {
      throw new Error('localStorageConfig.loading.JSCodeUrl should be defined in local storage');
    }
    return settings.loading.JSCodeUrl;
  }

  protected static read<T>(key: string): T | undefined {
    const text = this.getLocalStoredItem(key);
    try {
      return text === null ? undefined : ((JSON.parse(text) as T | null) ?? undefined);
    } catch (failure) {
      // The start goes on without it, and the next load writes it anew.
      console.error(`The setting ${key} is damaged`, failure);
      return undefined;
    }
  }
}
