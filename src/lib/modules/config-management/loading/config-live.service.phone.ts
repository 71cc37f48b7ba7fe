import { inject, Injectable } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { finalize, Subscription, timeout } from 'rxjs';
import type { Asset, ConfigInfo } from '#lib/documents/config-document';
import type { LiveChange } from '#lib/documents/server-messages';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { applyCommit } from '#lib/config-management/loading/apply-commit';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import { ConfigAccessorService } from './config-accessor.service';
import { ConfigLiveWriterService } from './config-live-writer.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigReloadService, LOADING_PAGE } from './config-reload.service';
import { ConfigStyleService } from '#lib/config-management/loading/appearance/config-style.service';
import { ConfigTranslationService } from '#lib/config-management/loading/appearance/config-translation.service';
import { ConfigurationServer } from './configuration-server';
import {
  changeNextLoading,
  readNextLoading,
} from '#lib/config-management/loading/settings/next-loading';

/** The one timer that asks for edits, whichever service started it. */
let timer: ReturnType<typeof setInterval> | undefined;

/** Follows a project while its designer edits it. */
@Injectable({ providedIn: 'root' })
export class ConfigLiveService implements OnDestroy {
  /** Seconds from one question to the next. */
  static readonly INTERVAL = 2;
  /** Minutes without an edit after which the questions end. */
  static readonly MAX_DURATTION_WITHOUT_CHANGE = 15;

  /** The newest edit in the running configuration. */
  private currentLiveId?: string;
  private callSinceLastChange = 0;
  private isFetchingChange = false;
  private requests = new Subscription();

  private readonly server = inject(ConfigurationServer);
  private readonly accessor = inject(ConfigAccessorService);
  private readonly localStorage = inject(ConfigLocalStorageService);
  private readonly writer = inject(ConfigLiveWriterService);
  private readonly styles = inject(ConfigStyleService);
  private readonly translations = inject(ConfigTranslationService);
  private readonly reload = inject(ConfigReloadService);
  private readonly transfer = inject(TransferService);
  private readonly translate = inject(TranslateService);
  private readonly router = inject(Router);

  /** Called after each load: follows the project when somebody asked for it before. */
  launchAutoRelaod(): void {
    if (readNextLoading()?.keepsVersion) {
      // The load took an edit in, and more may follow.
      return;
    }
    this.stop();
    const { configInfo } = StaticConfig.config;
    if (!configInfo || !ConfigLocalStorageService.getNextLoadingLaunchLive()) {
      return;
    }
    this.callSinceLastChange = 0;
    this.currentLiveId = configInfo.lastLiveId;
    timer = setInterval(() => this.poll(configInfo.projectCode), ConfigLiveService.INTERVAL * 1000);
    console.log('create setInterval', timer);
    ConfigLocalStorageService.setNextLoadingLaunchLive(false);
  }

  /** Loads a project as its designer edits it; tells the user when nobody does. */
  getConfigInfoAndManageFullReload(projectCode: string): void {
    const { liveCode } = StaticOnlineConfig;
    this.accessor.getConfigInfo({ mode: 'live', projectCode, liveCode }, false).subscribe({
      next: (info) => this.reloadWhole(info),
      error: (failure) => {
        console.error('Error during getting config info', failure);
        this.translate
          .get('code_error')
          .subscribe((text: string) => platform.device.showToast(text, TIMERS.phoneToast));
      },
    });
  }

  ngOnDestroy(): void {
    this.stop();
  }

  private stop(): void {
    clearInterval(timer);
    this.requests.unsubscribe();
    this.requests = new Subscription();
  }

  private poll(projectCode: string): void {
    // Without a configuration a reload is under way. Edits come in one after the other.
    if (!StaticConfig.config.configInfo || this.isFetchingChange) {
      return;
    }
    this.requests.add(
      this.server
        .getInfoOfLiveSlot(projectCode, StaticOnlineConfig.liveCode)
        .pipe(timeout(TIMERS.liveAnswer))
        .subscribe({
          next: (info) => this.compare(info),
          // Not as an error: the device log would hold nothing else after an hour without a network.
          error: () => console.log(`ERROR DURING CHECKING CONFIG CHANGE ${projectCode}`),
        }),
    );
  }

  private compare(info: ConfigInfo): void {
    if (this.isFetchingChange || info.projectCode !== StaticConfig.configCode) {
      return;
    }
    if (info.lastLiveId === this.currentLiveId) {
      this.countUnchanged();
      return;
    }
    this.callSinceLastChange = 0;
    const isNext = !!this.currentLiveId && info.beforeLastLiveId === this.currentLiveId;
    // The edit may count on a newer library, which only a whole reload brings.
    if (isNext && codeVersionOf(info) === codeVersionOf(StaticConfig.config.configInfo)) {
      this.reloadPart(info);
    } else {
      this.reloadWhole(info);
    }
  }

  private countUnchanged(): void {
    const { INTERVAL, MAX_DURATTION_WITHOUT_CHANGE } = ConfigLiveService;
    this.callSinceLastChange++;
    console.log('CONFIG NOT CHANGED ', this.currentLiveId, this.callSinceLastChange);
    if (this.callSinceLastChange > (60 * MAX_DURATTION_WITHOUT_CHANGE) / INTERVAL) {
      console.log('Config change listening stopped after ', this.callSinceLastChange);
      this.stop();
    }
  }

  private reloadWhole(info: ConfigInfo): void {
    this.transfer.closeAllModal();
    console.log('CONFIG CHANGED ! FULL RELAOD ', this.currentLiveId, info.lastLiveId);
    this.loadAgain(info);
  }

  private loadAgain({ projectCode, tag }: ConfigInfo): void {
    console.log('asset change -> complete reload');
    this.stop();
    this.localStorage.deleteConfig(projectCode, tag);
    // The load that follows starts the questions again, in whichever service there is then.
    ConfigLocalStorageService.setNextLoadingLaunchLive(true);
    this.reload.launchReload('MobileLiveFullReload', projectCode, tag);
  }

  private reloadPart(info: ConfigInfo): void {
    this.isFetchingChange = true;
    this.requests.add(
      this.server
        .getLiveChange(info.projectCode, StaticOnlineConfig.liveCode, info.lastLiveId as string)
        .pipe(
          timeout(TIMERS.liveAnswer),
          finalize(() => (this.isFetchingChange = false)),
        )
        .subscribe({
          next: (change) => {
            console.log('CONFIG CHANGED ! PART RELAOD ', this.currentLiveId, info.lastLiveId);
            this.currentLiveId = info.lastLiveId;
            this.takeIn(change, info);
          },
          // The next poll finds the change again.
          error: (failure) => console.log('ERRROR', failure),
        }),
    );
  }

  private takeIn(change: LiveChange, info: ConfigInfo): void {
    const running = StaticConfig.config.configVersion?.configRaw;
    if (!running) {
      return;
    }
    console.log(change.type === 'full' ? 'FULL CONFIG PROVIDED' : 'PART CONFIG PROVIDED');
    const changed = change.type === 'full' ? change.configRaw : change.commit.impactedConfig;
    const isChanged = (part: 'assets' | 'css' | 'translations' | 'globalConfig'): boolean =>
      changed[part] != null && JSON.stringify(changed[part]) !== JSON.stringify(running[part]);

    this.transfer.closeAllModal();
    if (isChanged('assets')) {
      console.log('asset before', namesOf(running.assets), 'asset after', namesOf(changed.assets));
      this.loadAgain(info);
      return;
    }
    const next =
      change.type === 'full'
        ? change.configRaw
        : applyCommit(running, change.commit.impactedConfig);
    this.writer.replaceWholeConfig(next);
    if (isChanged('css')) {
      this.styles.createCssStrings(next.css);
    }
    if (isChanged('translations')) {
      this.translations.setTranslations(next.translations);
    }
    if (isChanged('globalConfig')) {
      // The launch operations run again: they may prepare what the new settings need.
      StaticConfig.configLoading.next('started');
    }
    this.showPageAgain();
  }

  private showPageAgain(): void {
    changeNextLoading({ keepsVersion: true });
    if (this.localStorage.getSavedState().projectCode === StaticConfig.configCode) {
      this.reload.reloadCurrentPage();
    } else {
      // A phone saves no page of its default project.
      void this.router.navigateByUrl(LOADING_PAGE);
    }
  }
}

function codeVersionOf(info: ConfigInfo | null): string | undefined {
  return info?.projectCodeVersion?.versionCodeId;
}

function namesOf(assets?: Asset[]): string[] {
  return (assets ?? []).map(({ assetName }) => assetName);
}

Object.assign(globalThis, {
  /** Ends the following, for whoever replaces the running code. */
  hmrTavloappReload(): void {
    console.log('remove setInterval', timer);
    clearInterval(timer);
    ConfigLocalStorageService.setNextLoadingLaunchLive(false);
  },
});
