import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { platform } from '#platform';
import type { LoadingSettings } from './loading-settings';
import { StoredSetting } from './stored-setting';

export const SETTINGS_KEY = 'localStorageConfig';

type Change = (settings: LoadingSettings) => void;

/**
 * Keeps the loading settings. They hold whole configurations and may weigh megabytes, so they are
 * parsed again only when somebody else wrote them.
 */
export abstract class LoadingSettingsStoreCommon {
  private readonly setting = new StoredSetting<unknown>(SETTINGS_KEY);
  private settings?: LoadingSettings;
  /** The stored text that the settings in memory stand for. */
  private storedText: string | null = null;
  private unwritten: Change[] = [];

  /** The settings themselves: who keeps a part of them, or hands one on, takes a copy. */
  read(): LoadingSettings {
    const text = platform.settings.get(SETTINGS_KEY);
    if (!this.settings || text !== this.storedText) {
      this.settings = this.parse();
      this.storedText = text;
      for (const change of this.unwritten) {
        change(this.settings);
      }
    }
    return this.settings;
  }

  /** Changes the settings and writes them. The change may run again, on what somebody else wrote meanwhile. */
  change(change: Change): void {
    change(this.read());
    this.unwritten.push(change);
    this.write();
  }

  protected abstract write(): void;
  /** The form in which the settings are stored. */
  protected abstract pack(settings: LoadingSettings): unknown;
  protected abstract unpack(stored: unknown): LoadingSettings;

  protected get hasUnwritten(): boolean {
    return this.unwritten.length > 0;
  }

  /** Writes the settings. While the storage is full, the configurations stored first have to go. */
  protected writeNow(mostDropped = Infinity): void {
    const settings = this.read();
    for (let dropped = 0; ; dropped++) {
      try {
        return this.store(this.pack(settings));
      } catch (failure) {
        if (dropped === mostDropped || !dropOldestConfig(settings)) {
          console.error('The loading settings could not be saved', failure);
          return;
        }
      }
    }
  }

  /** Writes what `pack` made of the settings a while ago. */
  protected writePacked(packed: unknown): void {
    if (platform.settings.get(SETTINGS_KEY) !== this.storedText) {
      this.write();
      return;
    }
    try {
      this.store(packed);
    } catch {
      this.writeNow();
    }
  }

  private store(packed: unknown): void {
    this.setting.write(packed);
    this.storedText = platform.settings.get(SETTINGS_KEY);
    this.unwritten = [];
  }

  private parse(): LoadingSettings {
    try {
      const stored = this.setting.read();
      if (stored != null) {
        const settings = this.unpack(stored) as LoadingSettings | null;
        if (typeof settings !== 'object' || !settings) {
          throw new Error('They are damaged');
        }
        return settings;
      }
    } catch (failure) {
      console.error('The loading settings are not readable, starting from empty ones', failure);
    }
    return {
      configs: {},
      configsInfos: {},
      loading: {
        JSCodeUrl: null,
        liveMode: false,
        permanentRedirection: null,
        distanceCodeMode: EnvironmentLoader.env.defaultLoadingCodeMode,
      },
    };
  }
}

/** Answers false when no configuration is left but the one stored last. */
function dropOldestConfig({ configs = {}, configsInfos = {} }: LoadingSettings): boolean {
  const keys = Object.keys({ ...configsInfos, ...configs });
  if (keys.length < 2) {
    return false;
  }
  delete configs[keys[0]];
  delete configsInfos[keys[0]];
  return true;
}
