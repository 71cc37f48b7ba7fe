import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Subject } from 'rxjs';
import type { Observable } from 'rxjs';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { EDITED_TAG } from '#lib/config-management/model/state/edited-tag';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { Config } from '#lib/shared/config';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    configReloadService: ConfigReloadService;
  }
}

/** Why the application loads a configuration again. */
export type ReloadScenario =
  | 'WebSelectProject'
  | 'WebLoadCommit'
  | 'WebAutoRedirection'
  | 'WebLoadCurrentProject'
  | 'WebExitApp'
  | 'WebSaveConfig'
  | 'MobileOpenApp'
  | 'MobileLiveFullReload'
  | 'ConfigManagerSingleLoadCode'
  | 'ConfigManagerMultiLoadCode'
  | 'ConfigManagerMultiLoadCurrentProject';

/** Elements and actions begin these. */
const APPLICATION_SCENARIOS: ReloadScenario[] = [
  'WebLoadCurrentProject',
  'ConfigManagerSingleLoadCode',
  'ConfigManagerMultiLoadCode',
];

export const LOADING_PAGE = `/${Config.PATH_PREFIX}loading-page`;
/** The host makes sure that the right code runs, and then opens the loading page. */
const HOST_RELOAD = '/app-init/reload';

/** Loads a configuration again, in the way that a scenario stands for. */
@Injectable({ providedIn: 'root' })
export class ConfigReloadService {
  /** Emits when the loading page that is open has to begin anew. */
  readonly restarts = new Subject<void>();
  /** Emits when the application may load another project. Only a designer has something to lose then. */
  mayLeave?: () => Observable<unknown>;

  private readonly router = inject(Router);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly backButton = inject(BackButtonService);

  /** Fails, with nothing but the loading state changed, when the scenario does not allow the call. */
  launchReload(
    scenario: ReloadScenario,
    code?: string | null,
    tag?: string | null,
    commitId?: string | null,
  ): void {
    this.leave(scenario, () => this.load(scenario, code, tag, commitId));
  }

  /** Goes on once the project that is open may be left. */
  leave(scenario: ReloadScenario, goOn: () => void): void {
    if (this.mayLeave && APPLICATION_SCENARIOS.includes(scenario)) {
      this.mayLeave().subscribe(goOn);
    } else {
      goOn();
    }
  }

  private load(
    scenario: ReloadScenario,
    code?: string | null,
    tag?: string | null,
    commitId?: string | null,
  ): void {
    StaticConfig.configLoading.next('started');
    this.recordNextLoad(scenario, code, tag, commitId);
    StaticConfig.emptyConfigs();
    this.backButton.resetNavigationHistory();
    const staysOnHost = scenario === 'WebSaveConfig' || scenario === 'WebAutoRedirection';
    void this.open(staysOnHost ? LOADING_PAGE : HOST_RELOAD);
  }

  /** Loads the current project and returns to its page. */
  reloadCurrentPage(): void {
    const { projectCode, projectTag } = this.localStorage.getSavedState();
    this.localStorage.saveReloadConfig(
      'nextLoadTagRedirection',
      projectCode,
      projectTag,
      null,
      true,
    );
    void this.open(LOADING_PAGE).then((isOpened) => {
      if (!isOpened && StaticConfig.configLoading.value.startsWith('full')) {
        // The user has gone on to another page, and nobody else says that the change is there.
        StaticConfig.configLoading.next('fullReloaded');
      }
    });
  }

  /**
   * A router does not open again what it shows, but gives up the page that it was about to open. Ends with whether the
   * address was opened, and not another one meanwhile.
   */
  private async open(address: string): Promise<boolean> {
    const isShown = this.router.url === address;
    const opened = this.router.navigateByUrl(address);
    if (isShown) {
      this.restarts.next();
    }
    return (await opened) || isShown;
  }

  private recordNextLoad(
    scenario: ReloadScenario,
    code?: string | null,
    tag?: string | null,
    commitId?: string | null,
  ): void {
    const record = this.localStorage;
    switch (scenario) {
      case 'WebSelectProject':
      case 'WebAutoRedirection':
      case 'WebLoadCurrentProject':
        requireWeb(scenario);
        if (tag && tag !== EDITED_TAG) {
          record.saveReloadConfig('nextLoadTagRedirection', code, tag);
        } else {
          record.saveReloadConfig('nextLoadConfigRedirection', code, EDITED_TAG);
        }
        break;
      case 'WebLoadCommit':
        requireWeb(scenario);
        if (!commitId) {
          throw new Error('commitId is mandatory on WebLoadCommit scenario');
        }
        record.saveReloadConfig('nextLoadCommitRedirection', code, tag, commitId);
        break;
      case 'WebExitApp':
        requireWeb(scenario);
        // Without a redirection the default project loads.
        record.applyNextLoad();
        record.nextLoadingRestoreFromCurrentState(false);
        break;
      case 'WebSaveConfig':
        if (code) {
          throw new Error('code should not be passed for WebSaveConfig');
        }
        requireWeb(scenario);
        record.saveReloadConfig(
          'nextLoadConfigRedirection',
          StaticConfig.configCode,
          EDITED_TAG,
          null,
          true,
        );
        break;
      case 'MobileOpenApp':
        requirePhone(scenario);
        throw new Error('MobileOpenApp scenario should never be called - not a relaunch scenario');
      case 'MobileLiveFullReload':
        requirePhone(scenario);
        record.saveReloadConfig('nextLoadLiveRedirection', code, tag, null, true);
        break;
      case 'ConfigManagerSingleLoadCode':
        record.saveReloadConfig('permanentRedirection', null, null, null, false, code, tag);
        break;
      case 'ConfigManagerMultiLoadCode':
        record.saveReloadConfig('nextLoadTagRedirection', code, tag);
        break;
      case 'ConfigManagerMultiLoadCurrentProject':
        record.saveReloadConfig('nextLoadTagRedirection', code, tag, null, true);
        break;
      default:
        throw new Error(`relauch scenario ${scenario as string} is not knowned`);
    }
  }
}

function requireWeb(scenario: ReloadScenario): void {
  if (!Config.IS_WEB) {
    throw new Error(`${scenario} scenario is only available on web`);
  }
}

function requirePhone(scenario: ReloadScenario): void {
  if (!Config.IS_MOBILE_NATIVE) {
    throw new Error(`${scenario} scenario is only available on mobile`);
  }
}
