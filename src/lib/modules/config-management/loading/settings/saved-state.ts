import { whenIdle } from '#lib/shared/utils/when-idle';
import { platform } from '#platform';
import { hideSecrets, restoreSecrets } from './hidden-state';
import type { HiddenValue } from './hidden-state';
import type { SavedState } from './loading-settings';
import { leaveOutSharedFlows, shareFlows } from './shared-flows';
import { StoredSetting } from './stored-setting';

export const SAVED_STATE_KEY = 'localStorageState';

/** Also after the application has built its services again. */
const run = globalThis as { hasSavedState?: boolean };

/** The application as it was when its last page opened. */
export class SavedStateKeeper {
  private readonly setting = new StoredSetting<SavedState>(SAVED_STATE_KEY);
  private checked?: { text: string | null; isAvailable: boolean };
  private unsaved?: SavedState;
  private readonly saveUnsaved = () => {
    const state = this.unsaved;
    this.unsaved = undefined;
    try {
      if (state) {
        this.save(state);
      }
    } catch (failure) {
      console.error('Error in current app state save', failure);
    }
  };

  constructor() {
    document.addEventListener('visibilitychange', this.saveUnsaved);
  }

  end(): void {
    document.removeEventListener('visibilitychange', this.saveUnsaved);
    this.saveUnsaved();
  }

  /** The state that this tab saved last. At first it is that of any. */
  get(): SavedState {
    this.saveUnsaved();
    const state = structuredClone(this.setting.read(false) ?? this.setting.read());
    const hidden = platform.secureStore.get(SAVED_STATE_KEY);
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

  /** Whether the application has gone on running since it saved the state. */
  isOfThisRun(): boolean {
    return run.hasSavedState === true;
  }

  saveSoon(state: SavedState): void {
    this.unsaved = state;
    whenIdle(this.saveUnsaved);
  }

  /** What users typed in secret goes into the secure store, which a browser forgets with the page. */
  save(state: SavedState): void {
    const { open, hidden } = hideSecrets(leaveOutSharedFlows(state));
    const { secureStore } = platform;
    if (hidden.length > 0) {
      secureStore.set(SAVED_STATE_KEY, JSON.stringify(hidden));
    } else if (secureStore.get(SAVED_STATE_KEY) !== null) {
      secureStore.remove(SAVED_STATE_KEY);
    }
    this.setting.write(open);
    run.hasSavedState = true;
  }

  isAvailable(): boolean {
    this.saveUnsaved();
    // Templates ask at each refresh, so the state is read again only when it has changed.
    const text = platform.settings.get(SAVED_STATE_KEY);
    if (text !== this.checked?.text) {
      this.checked = { text, isAvailable: !!this.get().pageData?.currentRoute };
    }
    return this.checked.isAvailable;
  }
}
