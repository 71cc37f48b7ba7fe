import type { CodeVersionRecord } from '#lib/documents/config-document';
import { platform } from '#platform';
import { LOADING_SETTINGS, UtilsCommon } from './utils.common';
import type { StoredLoadingSettings } from './utils.common';

const DEBUG_PACKAGES: Record<string, string> = {
  Android: 'assets/code/lib-android.js',
  iOS: 'assets/code/lib-ios.js',
};

/** The application settings of the phone. */
export class Utils extends UtilsCommon {
  static override getLocalStoredItem(key: string): string | null {
    return platform.settings.get(key);
  }

  static override setLocalStoredItem(key: string, value: unknown): void {
    platform.settings.set(key, JSON.stringify(value));
  }

  /** The debug package that the application carries; there is none on other systems. */
  static override getWebLoadingDebugPath(): string | undefined {
    return DEBUG_PACKAGES[platform.device.description.os];
  }

  /** Whether the start can do without the server's word on the code version. */
  static hasCodeVersion(code: string, tag: string): boolean {
    const settings = this.read<StoredLoadingSettings>(LOADING_SETTINGS);
    return !!settings?.configsInfos?.[`${code}-${tag}`]?.projectCodeVersion;
  }

  /** The code version that came with the last configuration information of a project and its tag. */
  static getNeededJsCodeVersionForProjectCode(code: string, tag: string): CodeVersionRecord {
    const failure = `no jscode version stored for projectCode ${code}, tag ${tag}`;
    const settings = this.read<StoredLoadingSettings>(LOADING_SETTINGS);
    if (!settings) {
      console.log('no localStorageConfig');
      throw new Error(failure);
    }
    const configsInfos = settings.configsInfos ?? {};
    const information = configsInfos[`${code}-${tag}`];
    if (!information) {
      const available = JSON.stringify(Object.keys(configsInfos));
      throw new Error(`${failure} - configs available : ${available}`);
    }
    if (!information.projectCodeVersion) {
      throw new Error(failure);
    }
    return information.projectCodeVersion;
  }
}
